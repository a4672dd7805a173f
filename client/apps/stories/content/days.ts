export { localDayKey } from '../../../core/platform/localDay'

/** Full years between a birth date and a moment. */
export function ageInYears(born: string, at = new Date()): number {
  const birth = new Date(`${born}T00:00:00`)
  const years = at.getFullYear() - birth.getFullYear()
  const isBeforeBirthday =
    at.getMonth() < birth.getMonth() || (at.getMonth() === birth.getMonth() && at.getDate() < birth.getDate())
  return Math.max(0, isBeforeBirthday ? years - 1 : years)
}

const YOUNGEST = 2
const OLDEST = 7

/** The age for which stories are chosen. */
export const storyAge = (born: string, at = new Date()): number =>
  Math.min(OLDEST, Math.max(YOUNGEST, ageInYears(born, at)))
