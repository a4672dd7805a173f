import { afterAll, it } from 'vitest'
import { liveWeek } from './week/week'

const zoneOfTests = process.env.TZ
afterAll(() => {
  process.env.TZ = zoneOfTests ?? 'UTC'
})

const PLATFORMS = ['ios', 'android'] as const

it.concurrent.for(PLATFORMS)('reminds a family through its week (%s)', async (platform, { expect }) => {
  const { week, phone, complaints } = await liveWeek(platform)
  const at = (time: string) => week.find((moment) => moment.at === time)
  const all = (pick: 'rang' | 'waits') => week.flatMap((moment) => moment[pick])

  // Tapped on the lock screen while the app was dead.
  expect(at('2027-03-25T14:05')?.waits.join()).toContain('Mia · Still asleep?')
  expect(at('2027-03-25T14:40')?.waits.join()).toContain('Mia · Bedtime soon: Awake for 1')
  expect(at('2027-03-25T14:40')?.waits.join()).not.toContain('Mia · Still asleep?')
  expect(at('2027-03-25T14:40')?.lock.join()).toContain('Leo')

  // On both sides of the night in which an hour is missing, and however much else there is to say.
  const vitamins = all('rang').filter((line) => line.includes('Vitamin D'))
  expect(vitamins.map((line) => line.slice(0, 16))).toEqual([
    'Sat 27 Mar 08:00',
    'Sun 28 Mar 08:00',
    'Mon 29 Mar 08:00',
    'Wed 31 Mar 08:00',
  ])

  expect(at('2027-03-29T10:00')?.waits).toEqual([])
  expect(at('2027-03-30T10:00')?.waits.length).toBeGreaterThan(30)
  expect(week.at(-1)).toMatchObject({ waits: [], lock: [], widget: {} })
  expect([phone.notices.shade(), phone.notices.opened, complaints]).toEqual([[], [], []])
})
