/*
 * Keeps diary rows in maps and gives them back as they came. Each account and list has a map of
 * its own, so accounts don't see each other's rows. A write to a list that gets past its checks is
 * also noted in `received.writes`, which belongs to the desk. Sync, plans, merging and backups are
 * only answered, with nothing stored.
 */
import { type Context, Hono } from 'hono'
import * as z from 'zod/mini'
import { bodyOf, done, notFound, Refusal } from './answers.ts'
import type { Desk } from './service.ts'

type Row = { id: string; [field: string]: unknown }

const LISTS = [
  'feedings sleeps diapers pumpings portions weights marks solids vaccinations visits moments stash',
  'cheatsheets clothes walk-feels todos notes labs teeth milestones breast',
]
  .join(' ')
  .split(' ')
const PLANS = ['med-plans', 'meal-plans', 'formula-plans', 'supply-plans', 'feed-plans']

/** The family diary as far as the app's queue of writes needs it: rows in, the same rows out. */
export function diaryRoutes({ families, photos, received }: Desk) {
  const routes = new Hono()
  const diaries = new Map<string, Map<string, Row>>()

  const rowsOf = (request: Request, list: string) => {
    const key = `${families.signedIn(request).id}/${list}`
    const rows = diaries.get(key) ?? new Map<string, Row>()
    diaries.set(key, rows)
    return rows
  }

  /** What a write says of an entry; its photos have to be here already. */
  async function entryOf(c: Context) {
    const body = await bodyOf(c, FIELDS)
    const { id } = families.signedIn(c.req.raw)
    // Only strings are checked, so a photo field that is null passes.
    const named = [body.photoId, body.foodPhotoId, body.maskId].filter((photo) => typeof photo === 'string')
    if (named.some((photo) => !photos.isOf(id, photo))) throw new Refusal(400, 'No such photo')
    return body
  }

  routes.get('/sync', (c) => {
    const { id } = families.signedIn(c.req.raw)
    const touched = { teeth: [], milestones: [] }
    return c.json({ next: 1, more: false, space: id, rows: {}, deleted: [], touched })
  })
  for (const list of PLANS) {
    routes.get(`/${list}`, (c) => c.json([]))
    routes.on(['PUT', 'DELETE'], `/${list}/:baby`, done)
  }
  routes.post('/import/merge', (c) => c.json({ rows: {} }))
  routes.post('/local-backup/forget', done)
  for (const list of [...LISTS, 'health/events', 'me/mood', 'me/log']) {
    routes.get(`/${list}`, (c) => c.json([...rowsOf(c.req.raw, list).values()]))
    routes.post(`/${list}`, async (c) => {
      // An id that the phone chose overrides the random one, as it is spread later; the same id
      // sent again replaces the row instead of adding a second.
      const row = { id: crypto.randomUUID(), ...(await entryOf(c)) }
      received.writes.push({ method: 'POST', path: `/${list}`, body: row })
      rowsOf(c.req.raw, list).set(row.id, row)
      return c.json(row)
    })
    routes.patch(`/${list}/:id`, async (c) => {
      const body = await entryOf(c)
      const row = rowsOf(c.req.raw, list).get(c.req.param('id'))
      // Noted before the look at `row`, so a change to an unknown entry is in `received.writes`
      // too, although it is answered as not found.
      received.writes.push({ method: 'PATCH', path: `/${list}/${c.req.param('id')}`, body })
      if (!row) throw notFound()
      return c.json(Object.assign(row, body))
    })
    routes.delete(`/${list}/:id`, (c) => {
      received.writes.push({ method: 'DELETE', path: `/${list}/${c.req.param('id')}` })
      rowsOf(c.req.raw, list).delete(c.req.param('id'))
      return done()
    })
  }
  return routes
}

/**
 * Loose, since all other fields have to come through untouched. An id that is sent must be a
 * string, because rows are kept under it.
 */
const FIELDS = z.looseObject({ id: z.optional(z.string()) })
