import { Hono } from 'hono'
import * as z from 'zod/mini'
import type { ShareVideoJob, Story } from '../shared/stories/records.ts'
import { bodyOf, done, notFound } from './answers.ts'
import type { Family } from './families.ts'
import { libraryFile, sendFile } from './files.ts'
import { libraryStory } from './library.ts'
import type { Desk } from './service.ts'
import { storyFor, withNarrations } from './stories.ts'

/** How far a video is each time the app asks: it waits, is made, and is ready. */
const VIDEO_PROGRESS = [0, 0, 12, 31, 50, 68, 83, 95, 100]
const SECONDS_A_STEP = 2
const VIDEO_SECONDS = 6

/** Links to stories for people without the app, and videos of them. */
export function sharingRoutes({ families, faults, videoBytes }: Desk) {
  const routes = new Hono()

  routes.get('/:id/share', (c) => {
    const token = families.signedIn(c.req.raw).links.get(c.req.param('id'))
    return c.json(token ? { url: linkOf(c.req.url, token) } : {})
  })
  routes.post('/:id/share', async (c) => {
    const family = families.signedIn(c.req.raw)
    const id = c.req.param('id')
    await storyFor(family, id)
    const token = family.links.get(id) ?? crypto.randomUUID()
    family.links.set(id, token)
    return c.json({ url: linkOf(c.req.url, token) })
  })
  routes.delete('/:id/share', (c) => {
    families.signedIn(c.req.raw).links.delete(c.req.param('id'))
    return done()
  })

  routes.get('/public/:token', async (c) => c.json(await payloadOf(await sharedStory(c.req.param('token')))))
  routes.get('/share/:token', async (c) => {
    const first = await sharedStory(c.req.param('token'))
    const versions = [{ id: first.id, lang: first.lang }, ...(first.langs ?? [])]
    const wanted = versions.find(({ lang }) => lang === c.req.query('lang'))
    const story = (wanted && (await libraryStory(wanted.id))) ?? first
    return c.json({ ...(await payloadOf(story)), langs: versions.map(({ lang }) => lang) })
  })

  /** The story of a link. Library stories are public, so that their ids serve as links, too. */
  async function sharedStory(token: string): Promise<Story> {
    for (const family of families.all()) {
      const [id] = [...family.links].find(([, link]) => link === token) ?? []
      if (id) return withNarrations(family, await storyFor(family, id))
    }
    return storyFor(undefined, token)
  }

  routes.get('/share-video/active', (c) => {
    const family = families.signedIn(c.req.raw)
    const newest = family.videos.at(-1)
    return c.json(newest ? { job: lookAtVideo(newest) } : {})
  })
  routes.post('/:id/share-video', async (c) => {
    const family = families.signedIn(c.req.raw)
    const storyId = c.req.param('id')
    const { mode } = await bodyOf(c, VIDEO_ORDER)
    const story = await storyFor(family, storyId)
    const running = family.videos.find(({ job }) => job.status === 'queued' || job.status === 'rendering')
    if (running) return c.json(running.job)
    const job: ShareVideoJob = {
      jobId: crypto.randomUUID(),
      storyId,
      storyTitle: story.title,
      mode,
      status: 'queued',
      queuePos: 1,
      progress: 0,
      durationSec: VIDEO_SECONDS,
      notified: false,
    }
    family.videos.push({ job, looks: 0, fails: faults.spoils(`/stories/${storyId}/share-video`) })
    return c.json(job)
  })
  routes.get('/:id/share-video/:jobId', (c) =>
    c.json(lookAtVideo(videoOf(families.signedIn(c.req.raw), c.req.param('jobId')))),
  )
  routes.post('/:id/share-video/:jobId/ack', (c) => {
    videoOf(families.signedIn(c.req.raw), c.req.param('jobId')).job.notified = true
    return done()
  })
  routes.get('/:id/share-video/:jobId/file', async (c) => {
    videoOf(families.signedIn(c.req.raw), c.req.param('jobId'))
    const film = await libraryFile('.', 'video.mp4')
    if (!film) throw notFound()
    if (videoBytes <= film.length) return sendFile(c.req.raw, film, 'video/mp4')
    return new Response(lengthened(film, videoBytes), {
      headers: { 'Content-Type': 'video/mp4', 'Content-Length': `${videoBytes}` },
    })
  })
  return routes
}

const linkOf = (address: string, token: string) => `${new URL(address).origin}/?s=${token}`

/** A story with the paths of everything that its page shows and plays. */
async function payloadOf(story: Story) {
  const tracks = (story.audio ?? []).filter(({ status }) => status === 'ready')
  const files: Record<string, string> = {}
  for (const { art, spots = [] } of [{ art: story.art }, ...(story.scenes ?? [])]) {
    if (!art) continue
    files[art] = `/stories/art/${art}`
    for (const spot of spots) {
      if ('film' in spot) files[`${art}:spot:${spot.film}`] = `/stories/art/${art}?spot=${spot.film}`
    }
  }
  for (const { id } of tracks) files[`audio:${id}`] = `/stories/audio/${id}/file`
  const voices = tracks.map(({ id, mode, ms, marks, words }) => ({ id, mode, ms, marks, words }))
  return { story, lang: story.lang, files, voices }
}

const PIECE_BYTES = 65_536

/** A film of this length, as a stream: players pass over the empty box at its end. */
function lengthened(film: Uint8Array<ArrayBuffer>, bytes: number) {
  const boxHead = new Uint8Array(8)
  new DataView(boxHead.buffer).setUint32(0, bytes - film.length)
  boxHead.set(new TextEncoder().encode('free'), 4)
  let left = bytes - film.length - boxHead.length
  return new ReadableStream<Uint8Array>({
    start(controller) {
      controller.enqueue(film)
      controller.enqueue(boxHead)
    },
    pull(controller) {
      const piece = new Uint8Array(Math.min(left, PIECE_BYTES))
      left -= piece.length
      if (piece.length) controller.enqueue(piece)
      else controller.close()
    },
  })
}

function videoOf(family: Family, jobId: string) {
  const video = family.videos.find(({ job }) => job.jobId === jobId)
  if (!video) throw notFound()
  return video
}

function lookAtVideo(video: Family['videos'][number]) {
  const { job } = video
  if (job.status === 'ready' || job.status === 'error') return job
  video.looks += 1
  const progress = VIDEO_PROGRESS[video.looks] ?? 100
  const isReady = progress === 100
  video.job = {
    ...job,
    progress,
    status: video.fails && progress > 0 ? 'error' : isReady ? 'ready' : progress ? 'rendering' : 'queued',
    queuePos: progress ? undefined : 1,
    etaSec: (VIDEO_PROGRESS.length - 1 - video.looks) * SECONDS_A_STEP,
    ...(isReady && { url: `/api/stories/${job.storyId}/share-video/${job.jobId}/file` }),
  }
  return video.job
}

const VIDEO_ORDER = z.object({ mode: z.enum(['teaser', 'full']), audioId: z.optional(z.string()) })
