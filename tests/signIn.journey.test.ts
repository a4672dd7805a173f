/*
 * Runs seeded sign-in evenings for three kinds of device against one shared service, and passes
 * only if the list of what went wrong is empty.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { liveThroughAll, pagesOf } from './seeds'
import { listenOnBadLine } from './signIn/service'

const EVENINGS = Number(process.env.FENWYN_EVENINGS ?? 60)
const FIRST = Number(process.env.FENWYN_FIRST_EVENING ?? 1)

let service: Awaited<ReturnType<typeof listenOnBadLine>>

beforeAll(async () => {
  service = await listenOnBadLine(await pagesOf('signIn'))
})
afterAll(() => service.close())

it.for(['web', 'ios', 'android'] as const)(
  'opens the right account with all that was made, whatever breaks off the sign-in (%s)',
  // Each evening has a limit of its own.
  { timeout: 0 },
  async (device) => {
    // The evenings are split among the three devices and rounded up: 60 give 20 each, 61 give 21.
    expect(await liveThroughAll(service.url, device, FIRST, Math.ceil(EVENINGS / 3))).toEqual([])
  },
)
