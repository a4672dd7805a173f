import { afterAll, beforeAll, expect, it } from 'vitest'
import { listen } from './queue/service'
import { liveThroughAll, pagesOf } from './seeds'

const EVENINGS = Number(process.env.FENWYN_EVENINGS ?? 240)
const FIRST = Number(process.env.FENWYN_FIRST_EVENING ?? 1)

let service: Awaited<ReturnType<typeof listen>>

beforeAll(async () => {
  service = await listen(await pagesOf('queue'))
})
afterAll(() => service.close())

it.for(['web', 'ios', 'android'] as const)(
  'keeps everything a family writes, in order and once (%s)',
  // Each evening has a limit of its own.
  { timeout: 0 },
  async (device) => {
    expect(await liveThroughAll(service.url, device, FIRST, Math.ceil(EVENINGS / 3))).toEqual([])
  },
)
