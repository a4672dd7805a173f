/*
 * Answers the diary routes of a family: reads take rows straight from its space, while writes go
 * through `on`, which hands each handler the space, the child, the body and `put`. Hono tries
 * handlers in the order they were added, so the order of the calls below decides who answers a
 * path that two of them match. The loop over `LIST_KINDS` gives each list its usual four routes.
 * Rows are found by kind and id; teeth and milestones have one row for each child, with the items
 * inside it.
 */
import { Hono } from 'hono'
import { LIST_CAPS, LIST_KINDS } from '../../client/core/sync/diaryPaths.ts'
import { newestFirst, pageRows } from '../../client/diary/backend/lists.ts'
import { done, notFound } from '../answers.ts'
import type { Desk } from '../service.ts'
import { mergeDiary } from './merge.ts'
import { openEntryWrites } from './openEntries.ts'
import { PLANS, planWrites } from './plans.ts'
import { planOf, type Row } from './spaces.ts'
import { stashWrites } from './stash.ts'
import { todoWrites } from './todos.ts'
import { babyOf, type OnWrite, signed, writesTo } from './writes.ts'

/** These lists belong to the family, not to one child. */
const OF_FAMILY = ['/me/mood', '/me/log', '/cheatsheets', '/notes']
/** Shown whichever child is open. */
const FOR_ALL = ['/stash', '/todos']
/** Short lists of a child: what their entries go by, how the unfinished ones are asked for, and what nobody has to say. */
const LEARNED = {
  teeth: { name: 'tooth', all: 'coming', blank: { date: null, since: null } },
  milestones: { name: 'skill', all: 'trying', blank: { date: null, since: null, undated: false } },
}

/** The family diary of the other app: a write that comes twice is taken once, and each change gets a number. */
export function diaryRoutes(desk: Desk) {
  const { families, spaces, backups } = desk
  const routes = new Hono()
  const on = writesTo(routes, desk)

  routes.get('/sync', (c) => {
    const family = families.signedIn(c.req.raw)
    // A `since` that is missing or no number becomes 0, which asks from the very beginning.
    return c.json(spaces.of(family).news(Number(c.req.query('since')) || 0, family.id))
  })
  routes.post('/import/merge', mergeDiary(desk))
  routes.post('/local-backup/fetch', async (c) => {
    const backup = backups.get(await c.req.text())
    if (!backup) throw notFound()
    return c.json(backup)
  })
  routes.post('/local-backup/forget', async (c) => {
    backups.delete(await c.req.text())
    return done()
  })

  // What is special about some lists stands before what all of them do.
  openEntryWrites(on)
  stashWrites(on)
  todoWrites(on)
  planWrites(on)
  noteWrites(on)
  for (const [path, kind] of Object.entries(PLANS)) {
    routes.get(`/${path}`, (c) => c.json(spaces.of(families.signedIn(c.req.raw)).all(kind).map(planOf)))
  }

  routes.get('/health/meds', (c) => {
    const family = families.signedIn(c.req.raw)
    const given = spaces
      .of(family)
      .all('health')
      .filter(({ babyId, medName }) => babyId === babyOf(c, family) && medName)
    const nameOf = ({ medName }: Row) => String(medName).trim().toLowerCase()
    const last = new Map<string, Row>()
    // Rows come newest first and only the first of a name is kept, which leaves the latest entry
    // of each medicine. Names are trimmed and lowered before, so ` Iron` and `iron` are one.
    for (const row of newestFirst(given)) if (!last.has(nameOf(row))) last.set(nameOf(row), row)
    return c.json([...last.values()])
  })

  for (const [kind, { name, all, blank }] of Object.entries(LEARNED)) {
    const itemsOf = (row: Row | undefined): Record<string, unknown>[] =>
      Array.isArray(row?.items) ? row.items : []
    routes.get(`/${kind}`, (c) => {
      const family = families.signedIn(c.req.raw)
      const items = itemsOf(spaces.of(family).get(kind, babyOf(c, family)))
      // Items without a date are held back unless asked for, with `coming=1` for teeth or
      // `trying=1` for milestones.
      return c.json(c.req.query(all) === '1' ? items : items.filter(({ date }) => date))
    })
    on('PUT', `/${kind}`, ({ space, babyId, body, put }) => {
      const others = itemsOf(space.get(kind, babyId)).filter((item) => item[name] !== body[name])
      // An item with neither date nor since is taken out: `{ tooth: 51 }` removes 51, while `{
      // tooth: 51, date: '2026-03-01' }` replaces it and gets `since: null` from the blank. The
      // other items stay.
      const isThere = body.date || body.since
      put(kind, { id: babyId, items: isThere ? [...others, { ...blank, ...body }] : others })
      return undefined
    })
  }

  for (const [path, kind = ''] of Object.entries(LIST_KINDS)) {
    const time = kind === 'sleeps' ? 'startedAt' : 'at'
    routes.get(path, (c) => {
      const family = families.signedIn(c.req.raw)
      const query = new URL(c.req.url).searchParams
      // Has to agree with the `babyId` that POST stores, which is empty for lists of the family,
      // or entries would be saved and then not listed.
      const owner = OF_FAMILY.includes(path) ? '' : babyOf(c, family)
      const wanted = query.get('kind')
      const rows = spaces
        .of(family)
        .all(kind)
        .filter((row) => FOR_ALL.includes(path) || row.babyId === owner)
        .filter((row) => !wanted || row.kind === wanted)
      const cap = LIST_CAPS[path]
      return c.json(cap === undefined ? pageRows(rows, query, time) : newestFirst(rows, time).slice(0, cap))
    })
    on('POST', path, (write) => {
      const { space, body, babyId, put } = write
      const { id = crypto.randomUUID() } = body
      // An id is known even after its entry was deleted, so a late repeat can't bring it back, and
      // a repeat of a living one gets the stored row.
      if (space.isKnown(kind, id)) return space.get(kind, id)
      const usual = kind === 'feedings' ? { kind: 'bottle' } : {}
      return put(kind, {
        ...usual,
        ...body,
        id,
        babyId: OF_FAMILY.includes(path) ? '' : babyId,
        ...signed(write),
      })
    })
    on('PATCH', `${path}/:id`, ({ space, body, id, put }) => {
      const row = space.get(kind, id)
      if (!row) throw notFound()
      // The id from the path comes last, so a body can't turn the entry into another one.
      return put(kind, { ...row, ...body, id })
    })
    on('DELETE', `${path}/:id`, ({ space, id, remove }) => {
      if (!space.get(kind, id)) throw notFound()
      remove(kind, id)
      return undefined
    })
  }
  return routes
}

/** Everybody has one note; a new one takes the place of the last. */
function noteWrites(on: OnWrite) {
  on('POST', '/notes', (write) => {
    const { space, body, put } = write
    const { id = crypto.randomUUID() } = body
    if (space.isKnown('notes', id)) return undefined
    const note = { ...body, id, ...signed(write), seen: {} }
    const isOld = (old: Row) => old.createdBy === note.createdBy && !old.deletedAt
    // Old notes are marked, not removed: the row stays, ended at the moment when the new one was
    // made. Notes of other members are left alone.
    for (const old of space.all('notes').filter(isOld)) put('notes', { ...old, deletedAt: note.createdAt })
    return put('notes', note)
  })
  on('POST', '/notes/:id/seen', ({ space, family, id, now, put }) => {
    const note = space.get('notes', id)
    if (!note) throw notFound()
    // What `seen` holds already is spread last, so an account that looks again keeps the time of
    // its first look.
    put('notes', { ...note, seen: { [family.id]: new Date(now).toISOString(), ...Object(note.seen) } })
    return undefined
  })
  on('DELETE', '/notes/:id', ({ space, id, now, put }) => {
    const note = space.get('notes', id)
    if (!note) throw notFound()
    // A second delete is accepted but writes nothing, so the first time stays.
    if (!note.deletedAt) put('notes', { ...note, deletedAt: new Date(now).toISOString() })
    return undefined
  })
}
