import { Hono } from 'hono'
import * as z from 'zod/mini'
import {
  ENGLISH_LEVELS,
  POLL_LIKES,
  POLL_MISSING,
  POLL_NOTE_MAX,
  POLL_OTHER_MAX,
  POLL_PROBLEMS,
  POLL_USES,
  type PollAnswer,
} from '../shared/stories/poll.ts'
import { bodyOf, done } from './answers.ts'
import type { Desk } from './service.ts'

/** What the app reported, oldest first, for tests to compare with what was done in the app. */
export type Received = ReturnType<typeof nothingReceived>

export const nothingReceived = () => ({
  readings: [] as unknown[],
  events: [] as unknown[],
  languages: [] as unknown[],
  surveys: [] as PollAnswer[],
  marks: [] as unknown[],
  funnel: [] as string[],
  faults: [] as unknown[],
  ads: [] as unknown[],
  diagnostics: [] as unknown[],
  updates: [] as unknown[],
  /** The ids of the sounds that children fell asleep to. */
  sounds: [] as unknown[],
  /** The ids of the chat's messages whose link to the store was followed. */
  rateTaps: [] as string[],
  /** Every write to the diary, as method, path and body. */
  writes: [] as unknown[],
})

/** Where a beacon goes; its body is JSON, whatever its type says. */
const BEACONS = {
  '/stories/play': 'readings',
  '/stories/events': 'events',
  '/stories/lang-demand': 'languages',
  '/fault': 'faults',
  '/ads/event': 'ads',
  '/ads/review-ask': 'ads',
  '/diagnostics': 'diagnostics',
  '/ota/hit': 'updates',
  '/ota/test': 'updates',
} as const

export function beaconRoutes({ received, families }: Desk) {
  const routes = new Hono()
  for (const [path, kind] of Object.entries(BEACONS)) {
    routes.post(path, async (c) => {
      received[kind].push(await c.req.json().catch(() => null))
      return done()
    })
  }
  routes.post('/stories/feedback', async (c) => {
    families.signedIn(c.req.raw)
    const answer = await bodyOf(c, POLL)
    // An answer that got lost on its way back is sent again.
    if (received.surveys.every(({ id }) => id !== answer.id)) received.surveys.push(answer)
    return done()
  })
  routes.post('/funnel/:event', (c) => {
    received.funnel.push(c.req.param('event'))
    return done()
  })
  routes.put('/me/sound', async (c) => {
    received.sounds.push((await c.req.json().catch(() => null))?.id)
    return done()
  })
  routes.post('/ads/attribution', (c) => c.json({ attribution: false }))
  routes.post('/ads/attach', done)
  routes.get('/_received', (c) => c.json(received))
  return routes
}

const POLL = z.object({
  id: z.uuid(),
  kind: z.enum(['like', 'risk']),
  why: z.enum(['back', 'early', 'love', 'many', 'settings']),
  first: z.array(z.enum([...POLL_LIKES, ...POLL_PROBLEMS])).check(z.minLength(1)),
  missing: z.array(z.enum(POLL_MISSING)).check(z.minLength(1)),
  job: z.enum(POLL_USES),
  english: z.nullable(z.enum(ENGLISH_LEVELS)),
  other: z.string().check(z.maxLength(POLL_OTHER_MAX)),
  note: z.string().check(z.maxLength(POLL_NOTE_MAX)),
  version: z.string(),
  platform: z.enum(['app', 'web']),
})
