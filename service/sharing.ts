/*
 * Hands out links to stories, opens them for readers who have not signed in, and plays out the
 * making of a video. A link is a random token kept in the family's `links` under the story's id;
 * opening one searches the links of all families, and the story found goes out through
 * `payloadOf`. A video is a job in the family's `videos`. No timer drives it: `lookAtVideo` moves
 * it one step when the app asks, until it is ready or has failed.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import type { Pictures, ShareVideoJob, Spot, Story } from '../shared/stories/records.ts'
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
    // Sharing again gives the same link, so one already sent stays good. Nothing is awaited
    // between this read and the write, so two requests at once cannot end with two tokens.
    const token = family.links.get(id) ?? crypto.randomUUID()
    family.links.set(id, token)
    return c.json({ url: linkOf(c.req.url, token) })
  })
  routes.delete('/:id/share', (c) => {
    families.signedIn(c.req.raw).links.delete(c.req.param('id'))
    return done()
  })

  routes.get('/public/:token', async (c) =>
    c.json(payloadOf(await sharedStory(c.req.param('token')), isOfFamily)),
  )
  routes.get('/share/:token', async (c) => {
    const first = await sharedStory(c.req.param('token'))
    // The linked story comes first, then its other languages. A `lang` that none of them has falls
    // back to the linked story.
    const versions = [{ id: first.id, lang: first.lang }, ...(first.langs ?? [])]
    const wanted = versions.find(({ lang }) => lang === c.req.query('lang'))
    const story = (wanted && (await libraryStory(wanted.id))) ?? first
    return c.json({ ...payloadOf(story, isOfFamily), langs: versions.map(({ lang }) => lang) })
  })

  const isOfFamily = (reader: string) =>
    families.all().some(({ cast }) => cast.some((member) => member.id === reader))

  /** The story of a link. Library stories are public, so that their ids serve as links, too. */
  async function sharedStory(token: string): Promise<Story> {
    for (const family of families.all()) {
      const [id] = [...family.links].find(([, link]) => link === token) ?? []
      if (id) return withNarrations(family, await storyFor(family, id))
    }
    // Without a family only the library is asked, so the bare id of a family's own story does not
    // open it here.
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
    // One video at a time: while one is under way, an order for another story or mode gets that
    // job back. The status changes only when somebody looks, so a job that nobody asks about keeps
    // its place.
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

/** A story as its page shows it, with the paths of all that it shows and plays: nothing else of the family's. */
function payloadOf(story: Story, isOfFamily: (reader: string) => boolean) {
  // Fields are named one by one, so a new field of a story stays out of the page until it is added
  // both here and in the answer below.
  const { id, title, summary, minutes, age, lang, format, cast, faces, segments, scenes, sounds, words } =
    story
  const { art, cover, anim, animHd, imgHd } = story
  const tracks = (story.audio ?? []).filter(({ status }) => status === 'ready')
  const spots = (scenes ?? []).flatMap((scene) => [...(scene.spots ?? []), ...(scene.taps ?? [])])
  // Maps a key to a path for each file; a picture or sound used in several scenes gives the same
  // key and ends as one entry. A spot with a film names its sounds in `sfx`, while the id of any
  // other spot or tap is itself that of a sound.
  const files = Object.fromEntries([
    ...[story, ...(scenes ?? [])].flatMap(picturesOf),
    ...(scenes ?? []).flatMap((scene) => (scene.spots ?? []).flatMap((spot) => filmsOf(scene.art, spot))),
    ...[...(sounds ?? []), ...(words ?? [])].map((sound) => soundOf(sound.id)),
    ...spots.flatMap((spot) => ('film' in spot ? (spot.sfx ?? []) : spot.id)).map(soundOf),
    ...(faces ?? []).map(({ portrait }) => [portrait, `/stories/art/${portrait}`]),
    ...tracks.map((track) => [`audio:${track.id}`, `/stories/audio/${track.id}/file`]),
  ])
  return {
    story: {
      ...{ id, title, summary, minutes, age, lang, format, cast, faces, segments, scenes, sounds, words },
      ...{ art, cover, anim, animHd, imgHd },
    },
    lang,
    files,
    // Who of the family reads stays with the family.
    voices: tracks.map(({ id, mode, reader, ms, marks, words }) => ({
      ...{ id, ms, marks, words },
      mode: mode === 'narrator' && isOfFamily(reader) ? 'own' : mode,
    })),
  }
}

const PIECE_BYTES = 65_536

/** A film of this length, as a stream: players pass over the empty box at its end. */
function lengthened(film: Uint8Array<ArrayBuffer>, bytes: number) {
  // An MP4 box opens with its size, header included, as a big-endian 32-bit number, followed by
  // four letters of type. For a film of 1,000,000 bytes and a wanted length of 1,100,000 the box
  // says 100,000, which leaves 99,992 zeros after the head.
  const boxHead = new Uint8Array(8)
  new DataView(boxHead.buffer).setUint32(0, bytes - film.length)
  boxHead.set(new TextEncoder().encode('free'), 4)
  let left = bytes - film.length - boxHead.length
  return new ReadableStream<Uint8Array>({
    start(controller) {
      controller.enqueue(film)
      controller.enqueue(boxHead)
    },
    // Runs when the reader wants more, so the filler is made piece by piece. Those 99,992 bytes go
    // out as 65,536 and 34,456; the next piece is empty and closes the stream.
    pull(controller) {
      const piece = new Uint8Array(Math.min(left, PIECE_BYTES))
      left -= piece.length
      if (piece.length) controller.enqueue(piece)
      else controller.close()
    },
  })
}

function picturesOf({ art, imgHd, anim, animHd }: Pictures) {
  if (!art) return []
  const path = `/stories/art/${art}`
  return [
    [art, path],
    ...(imgHd ? [[`${art}:hd`, `${path}?hd=1`]] : []),
    ...(anim ? [[`${art}:anim`, `${path}?anim=1`]] : []),
    ...(animHd ? [[`${art}:animHd`, `${path}?anim=hd`]] : []),
  ]
}

function filmsOf(art: string | undefined, spot: Spot) {
  const films = 'film' in spot ? [spot.film, spot.back] : []
  return films.flatMap((film) =>
    art && film ? [[`${art}:spot:${film}`, `/stories/art/${art}?spot=${film}`]] : [],
  )
}

const soundOf = (id: string) => [`sfx:${id}`, `/stories/sfx/${id}`]

function videoOf(family: Family, jobId: string) {
  const video = family.videos.find(({ job }) => job.jobId === jobId)
  if (!video) throw notFound()
  return video
}

function lookAtVideo(video: Family['videos'][number]) {
  const { job } = video
  // A finished job is no longer counted, which keeps the estimate from going below zero.
  if (job.status === 'ready' || job.status === 'error') return job
  video.looks += 1
  // The count has gone up already, so entry 0 of the table is not used. Look 1 reads 0 and stays
  // queued, look 2 reads 12 and is rendering, look 8 reads 100 and is ready.
  const progress = VIDEO_PROGRESS[video.looks] ?? 100
  const isReady = progress === 100
  // A new object takes the place of the old job, so hold on to `video` and not to its `job`. A job
  // that is to fail turns to an error at look 2, with its progress at 12.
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
