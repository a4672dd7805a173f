import { afterAll, expect, it } from 'vitest'
import { faultsOf, liveWeek, WEEKS } from './week/checks'

const zoneOfTests = process.env.TZ
afterAll(() => {
  process.env.TZ = zoneOfTests ?? 'UTC'
})

it.concurrent.for(['ios', 'android'] as const)('reminds a family through its week (%s)', async (platform) => {
  const [week] = WEEKS
  expect(faultsOf(await liveWeek(platform, week), week)).toEqual([])
})
