/**
 * A sleep or feeding that began without a connection may meet another one, begun on another phone, that
 * the service still holds open. The two are brought together here.
 */

import { type OpenEntry, openEntryOf } from '../request/refusals'
import { undoLocalWrite } from '../request/undo'
import { type Body, isCreationOf, methodOf, type OutboxItem, pathOf, targetOf } from './items'
import { mergedIds } from './mergedIds'
import { readQueue, replaceItem, retargetQueued, takeItem } from './queue'
import { setSyncRedo } from './redo'

const SHORTEST_FEEDING_MS = 1_000
const TIMER_ACTIONS = ['pause', 'resume', 'switch', 'finish']

/** Sends a body in the place of the item's own, and gives the service's answer. */
export type Resend = (body: Body) => Promise<unknown>

export const mayMerge = (item: OutboxItem) =>
  methodOf(item) === 'POST' && ['/sleeps', '/breast'].includes(pathOf(item.path))

/** The end that waits in the queue for a sleep without one. */
export function queuedEndOf(item: OutboxItem): string | undefined {
  if (pathOf(item.path) !== '/sleeps' || item.body?.endedAt) return undefined
  const edit = editsOf(item).find(
    ({ method, body }) => method === 'PATCH' && typeof body?.endedAt === 'string',
  )
  return typeof edit?.body?.endedAt === 'string' ? edit.body.endedAt : undefined
}

const editsOf = (item: OutboxItem) =>
  readQueue().filter((other) => other.id !== item.id && targetOf(other) === item.body?.id)

const beganBefore = (open: OpenEntry | undefined, time: string) =>
  open !== undefined && Date.parse(open.startedAt) < Date.parse(time)

/** The finished entry to send instead of one that collides with an open entry; nothing when there is none. */
export function resolveOpenClash(item: OutboxItem, open: OpenEntry | undefined): Body | undefined {
  if (!mayMerge(item) || typeof item.body?.id !== 'string') return undefined
  return pathOf(item.path) === '/sleeps' ? finishedSleep(item, open) : finishedFeeding(item, open)
}

function finishedSleep(item: OutboxItem, open: OpenEntry | undefined): Body | undefined {
  const edit = editsOf(item).find(
    ({ method, body }) => method === 'PATCH' && typeof body?.endedAt === 'string',
  )
  if (!edit?.body || beganBefore(open, String(edit.body.endedAt))) return undefined
  const { wake: _, ...end } = edit.body
  return { ...item.body, ...end }
}

function finishedFeeding(item: OutboxItem, open: OpenEntry | undefined): Body | undefined {
  const actions = editsOf(item)
  const feeding = item.body && timedFeeding(item.body, actions)
  if (!feeding) return undefined
  if (open && beganBefore(open, feeding.at)) {
    for (const action of actions) {
      const path = action.path.replace(`/${item.body?.id}`, () => `/${open.id}`)
      replaceItem(action, { ...action, path })
    }
    return undefined
  }
  return feeding.durationMs >= SHORTEST_FEEDING_MS ? feeding : undefined
}

/** A feeding as its timer has told it, if it is over: pauses don't count, and sides do once they have changed. */
function timedFeeding({ id, side: first, startedAt }: Body, actions: readonly OutboxItem[]) {
  const end = actions.at(-1)?.body
  if (typeof startedAt !== 'string' || end?.action !== 'finish' || typeof end.at !== 'string')
    return undefined
  const drunkMs = { l: 0, r: 0 }
  let side = first
  let runsSince: number | undefined = Date.parse(startedAt)
  for (const { body = {} } of actions) {
    if (!TIMER_ACTIONS.includes(String(body.action)) || typeof body.at !== 'string') return undefined
    const at = Date.parse(body.at)
    if (runsSince !== undefined) drunkMs[side === 'r' ? 'r' : 'l'] += Math.max(0, at - runsSince)
    if (body.action === 'pause') runsSince = undefined
    else if (body.action === 'resume' || runsSince !== undefined) runsSince = at
    if (body.action === 'switch' && body.side !== side) side = side === 'l' ? 'r' : 'l'
  }
  const sides = actions.some(({ body }) => body?.action === 'switch') && {
    leftMs: drunkMs.l,
    rightMs: drunkMs.r,
  }
  return { id, side, at: end.at, durationMs: drunkMs.l + drunkMs.r, ...sides }
}

export const mergedEntryOf = (answer: unknown) => openEntryOf({ open: Object(answer).merged })

/** The service added the new entry to one that was open already: this device follows. */
export async function applyServerMerge(item: OutboxItem, merged: OpenEntry, resend: Resend): Promise<void> {
  const finished = resolveOpenClash(item, merged)
  const open = finished ? mergedEntryOf(await resend(finished)) : merged
  // The finished entry stands as one of its own.
  if (!open) return
  const id = String(item.body?.id)
  const later = readQueue().filter((other) => targetOf(other) === id && !isCreationOf(other, id))
  if (later.some(({ method }) => method === 'DELETE')) {
    for (const other of later) takeItem(other.id, 'merge-cancel')
    // A page that was closed too soon may have shown it once more.
    return removeMerged(item)
  }
  retargetQueued(id, open.id)
  mergedIds.set(id, open.id)
  await removeMerged(item)
  announce('nuvika:merged', item, { open, kind: pathOf(item.path) === '/sleeps' ? 'sleep' : 'feeding' })
}

/** Leaves the entry that an open one has taken in only there. */
export async function removeMerged({ path, body }: OutboxItem): Promise<void> {
  const isUndone = await undoLocalWrite(path, { method: 'POST', body: JSON.stringify(body) })
  if (!isUndone) setSyncRedo()
}

/** Tells the screens that two entries of the family met. */
export function announce(event: 'nuvika:merged' | 'nuvika:sleep-clash', item: OutboxItem, detail: Body) {
  const baby = new URLSearchParams(item.path.split('?')[1]).get('baby') ?? ''
  window.dispatchEvent(new CustomEvent(event, { detail: { ...detail, markAt: item.body?.startedAt, baby } }))
}
