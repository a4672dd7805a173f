/** Entries whose time lies in the future: somebody's clock is wrong, or a timer ran on. */

import { type Body, methodOf, type OutboxItem, pathOf, sameJson, targetId } from './items'
import { countsAlone } from './subjects'

const START_MARGIN_MS = 21_600_000
const EDIT_MARGIN_MS = 1_800_000

/** The lists whose entries have a time of their own. */
const TIMED_PATHS = [
  '/feedings',
  '/breast',
  '/sleeps',
  '/diapers',
  '/weights',
  '/marks',
  '/stash',
  '/portions',
  '/health/events',
]
const TIMES = ['at', 'startedAt', 'endedAt'] as const

const isTimed = (path: string) => {
  const base = pathOf(path)
  return TIMED_PATHS.some((timed) => base === timed || base.startsWith(`${timed}/`))
}

/** Whether a write puts an entry later than the clocks can explain. */
export function isFutureWrite(method: string, path: string, body: Body | undefined, now: number): boolean {
  if (!body || !['POST', 'PATCH'].includes(method) || !isTimed(path)) return false
  const limit = now + (method === 'POST' || body.wake === true ? START_MARGIN_MS : EDIT_MARGIN_MS)
  return TIMES.some((name) => {
    const time = body[name]
    return typeof time === 'string' && Date.parse(time) > limit
  })
}

/** Lets go of new entries that the service doesn't take as they are, once a later edit has put that right. */
export function repairHeld(items: OutboxItem[], now: number): OutboxItem[] {
  const next = items.map((item, index) =>
    item.held && methodOf(item) === 'POST' && typeof item.body?.id === 'string'
      ? repaired(item, items.slice(index + 1), now)
      : item,
  )
  return next.some((item, index) => item !== items[index]) ? next : items
}

function repaired(item: OutboxItem, later: readonly OutboxItem[], now: number): OutboxItem {
  const body = { ...item.body }
  for (const edit of later.filter((other) => isEditOf(other, item))) {
    if (edit.method !== 'PATCH' || !edit.body || countsAlone(edit.path, edit.body)) break
    for (const name of Object.keys(body)) if (name in edit.body) body[name] = edit.body[name]
  }
  if (sameJson(body, item.body) || isFutureWrite('POST', item.path, body, now)) return item
  const { held: _held, next: _next, since: _since, tries: _tries, refusedCode: _code, ...fresh } = item
  return { ...fresh, body }
}

function isEditOf(edit: OutboxItem, created: OutboxItem): boolean {
  const list = pathOf(created.path)
  const entry = `${list === '/breast' ? '/feedings' : list}/${targetId('POST', list, created.body)}`
  return (
    edit.path.replace(pathOf(edit.path), '') === created.path.replace(list, '') && pathOf(edit.path) === entry
  )
}
