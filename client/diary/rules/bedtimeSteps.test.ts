/*
 * Checks the step towards a new bedtime under each clock of `CLOCKS`, from sleeps given in hours
 * around `today`.
 */
import { describe, expect, it } from 'vitest'
import { bedtimeStep } from './bedtimeSteps'
import { CLOCKS, liveBy } from './fakeClocks'

const minutes = (hour: number) => hour * 60

describe.each(CLOCKS)('a new bedtime $name', (clock) => {
  const { at, hourOf, sleep } = liveBy(clock)

  it('comes nearer by a quarter of an hour', () => {
    for (const today of [24, 48]) {
      // Bedtimes of 20:30 and 20:15; the naps, one too short and one marked as day, would
      // otherwise count as earlier ones.
      const evenings = [sleep(today - 27.5, today - 18), sleep(today - 3.75, today + 6, 'night')]
      // Neither of them is a night.
      const naps = [sleep(today - 4.75, today - 4), sleep(today - 5, today - 2, 'day')]
      const stepTo = (goal: number) => {
        const step = bedtimeStep(minutes(goal), [...naps, ...evenings], at(today))
        return step && [hourOf(step.at) - today, step.stepMin / 60, step.daysLeft]
      }
      // An earlier goal steps back from the latest evening, 20:30 to 20:15; the 45 minutes left
      // are three steps of two evenings.
      expect([today, stepTo(19.5)]).toEqual([today, [20.25, 20.25, 6]])
      expect([today, stepTo(20.25)]).toEqual([today, [20.25, 20.25, 0]])
      expect([today, stepTo(0.5)]).toEqual([today, [20.5, 20.5, 32]])
    }
  })

  it('is the goal at once where nobody knows the last evenings', () => {
    // Goal 0 is the midnight that ends the day, hence `at(48)`.
    const step = bedtimeStep(0, [], at(24))
    expect(step).toEqual({ at: at(48), stepMin: 0, goalMin: 0, daysLeft: 0 })
    expect([bedtimeStep(null, [], at(24)), bedtimeStep(0, [], undefined)]).toEqual([null, null])
  })
})
