/** From which day a child's age counts: a child born early is given the time that it missed. */

import { parseDay } from '../../core/platform/days'
import { MONTH_MS } from '../../core/platform/spans'
import { addDays } from './calendar'

export type BornChild = {
  birthDate: string
  /** How many weeks before the due date; less than 0 for a child born after it. */
  pretermWeeks?: number | null
}

export const PRETERM_WEEKS_RANGE = { min: -4, max: 16 }

const LEAST_PRETERM_WEEKS = 3
const CORRECTED_MONTHS = 24

export const correctedBirthDate = ({ birthDate, pretermWeeks }: BornChild): string =>
  pretermWeeks ? addDays(birthDate, 7 * pretermWeeks) : birthDate

/** The day to count the age from; after two years it is the birthday for every child. */
export function ageBaseDate(child: BornChild, at: Date | string | number = Date.now()): string {
  const instant = typeof at === 'string' ? parseDay(at).getTime() : Number(at)
  const age = instant - parseDay(child.birthDate).getTime()
  const isCorrected = (child.pretermWeeks ?? 0) >= LEAST_PRETERM_WEEKS && age < CORRECTED_MONTHS * MONTH_MS
  return isCorrected ? correctedBirthDate(child) : child.birthDate
}
