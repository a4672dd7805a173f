import { Hono } from 'hono'
import { notFound, Refusal } from './answers.ts'
import { sendFile } from './files.ts'
import type { Desk } from './service.ts'

const LARGEST_BYTES = 4_000_000

export type Photos = ReturnType<typeof createPhotos>

/** The photos of the diaries, under the ids that the phones gave them. */
export function createPhotos() {
  const photos = new Map<string, { owners: Set<string>; bytes: Uint8Array<ArrayBuffer> }>()
  const isOf = (owner: string, id: string) => photos.get(id)?.owners.has(owner) ?? false
  return {
    isOf,
    /** Answers whether the photo is there now; an id belongs to the diary that used it first. */
    keep(owner: string, id: string, bytes: Uint8Array<ArrayBuffer>) {
      if (!photos.has(id)) photos.set(id, { owners: new Set([owner]), bytes })
      return isOf(owner, id)
    },
    /** What one account has belongs to the other one, too. */
    share(from: string, to: string) {
      for (const { owners } of photos.values()) if (owners.has(from)) owners.add(to)
    },
    get: (owner: string, id: string) => (isOf(owner, id) ? photos.get(id)?.bytes : undefined),
  }
}

export function photoRoutes({ families, photos, received }: Desk) {
  const routes = new Hono()
  routes.post('/:id', async (c) => {
    const { spaceId } = families.signedIn(c.req.raw)
    const bytes = new Uint8Array(await c.req.arrayBuffer())
    if (bytes.length > LARGEST_BYTES) throw new Refusal(413, 'The photo is too large')
    if (!photos.keep(spaceId, c.req.param('id'), bytes)) throw new Refusal(409, 'There is such a photo')
    received.writes.push({ method: 'POST', path: `/photos/${c.req.param('id')}` })
    return c.json({ ok: true })
  })
  routes.get('/:id', (c) => {
    const bytes = photos.get(families.signedIn(c.req.raw).spaceId, c.req.param('id'))
    if (!bytes) throw notFound()
    return sendFile(c.req.raw, bytes, 'image/jpeg')
  })
  routes.post('/:id/print', (c) => {
    if (!photos.isOf(families.signedIn(c.req.raw).spaceId, c.req.param('id'))) throw notFound()
    return c.json({ ok: true })
  })
  return routes
}
