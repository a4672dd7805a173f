/** The ten leaps in a child's development, by weeks of age. They are guidance: every child has a pace of its own. */

import { nextDayStart, parseDay } from '../../core/platform/days'
import { addDays } from './calendar'

const WEEKS: [from: number, to: number][] = [
  [4.5, 5],
  [7.5, 9],
  [11.5, 12],
  [14.5, 19],
  [22.5, 26],
  [33.5, 37],
  [41.5, 46],
  [50.5, 55],
  [59.5, 64],
  [70.5, 76],
]

/** Each with the keys of its texts. */
export const LEAPS = WEEKS.map(([from, to], index) => {
  const n = index + 1
  const name = `leap.${n}`
  return {
    n,
    from,
    to,
    name,
    gain: `${name}g`,
    what: `${name}w`,
    can: `${name}c`,
    help: `${name}h`,
    play: `${name}p`,
  }
})
export type Leap = (typeof LEAPS)[number]

/** The first and the last moment of a leap, for a child whose age counts from a day. */
export function leapRange(baseDay: string, { from, to }: Pick<Leap, 'from' | 'to'>) {
  const lastDay = parseDay(addDays(baseDay, to * 7)).getTime()
  return { from: parseDay(addDays(baseDay, Math.floor(from * 7))).getTime(), to: nextDayStart(lastDay) - 1 }
}

/** The leap that a child is in, or else the one that comes. */
export function currentLeap(
  baseDay: string,
  at: Date | number = Date.now(),
): { current?: Leap; next?: Leap } {
  const instant = Number(at)
  const ahead = LEAPS.find((leap) => leapRange(baseDay, leap).to >= instant)
  if (!ahead) return {}
  return leapRange(baseDay, ahead).from <= instant ? { current: ahead } : { next: ahead }
}
