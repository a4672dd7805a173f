/*
 * Takes in a video in two steps: a POST announces its moment and size and reserves the whole
 * buffer, then PUTs fill it from front to back. Both answer with the same state, so a client that
 * lost its place learns from `received` where to go on. The videos stay in memory, in a map that
 * belongs to one call of momentVideoRoutes.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import { bodyOf, notFound, Refusal } from './answers.ts'
import type { Desk } from './service.ts'

const LARGEST_BYTES = 20_000_000

type Video = { spaceId: string; bytes: Uint8Array<ArrayBuffer>; received: number }

const ANNOUNCEMENT = z.object({
  momentId: z.string(),
  kind: z.enum(['clip', 'circle']),
  bytes: z.int().check(z.minimum(1), z.maximum(LARGEST_BYTES)),
  sec: z.number(),
})

/** The videos of a diary's moments, which come in parts and go on where the last one ended. */
export function momentVideoRoutes({ families, spaces, received }: Desk) {
  const routes = new Hono()
  const videos = new Map<string, Video>()
  const stateOf = (video: Video) => ({
    ready: video.received === video.bytes.length,
    received: video.received,
  })

  routes.post('/:id', async (c) => {
    const family = families.signedIn(c.req.raw)
    const id = c.req.param('id')
    const body = await bodyOf(c, ANNOUNCEMENT)
    received.writes.push({ method: 'POST', path: `/moment-videos/${id}`, body })
    if (!spaces.of(family).get('moments', body.momentId)) {
      throw new Refusal(404, 'No such moment', { code: 'err.entryMissing' })
    }
    const known = videos.get(id)
    if (known && known.spaceId !== family.spaceId) throw notFound()
    // Announcing a known id again keeps its bytes and its first size, and answers how far it has
    // come.
    const video = known ?? { spaceId: family.spaceId, bytes: new Uint8Array(body.bytes), received: 0 }
    videos.set(id, video)
    return c.json(stateOf(video))
  })

  routes.put('/:id/part', async (c) => {
    const { spaceId } = families.signedIn(c.req.raw)
    const video = videos.get(c.req.param('id'))
    if (video?.spaceId !== spaceId) throw notFound()
    const part = new Uint8Array(await c.req.arrayBuffer())
    const at = Number(c.req.query('at'))
    received.writes.push({ method: 'PUT', path: `/moment-videos/${c.req.param('id')}/part?at=${at}` })
    // Parts must join without gap or overlap: after 500 bytes, `at=400` and `at=600` are both
    // refused with the state. A missing `at` becomes NaN, which equals nothing.
    if (at !== video.received) throw new Refusal(409, 'It stands elsewhere', stateOf(video))
    if (at + part.length > video.bytes.length) throw new Refusal(413, 'More than was announced')
    video.bytes.set(part, at)
    video.received += part.length
    return c.json(stateOf(video))
  })
  return routes
}
