/** How a child sleeps: the sleep that goes on or the last one, and what comes next. */

import { MINUTE_MS } from '../../../core/platform/spans'
import { ageBaseDate } from '../../rules/ages'
import { bedtimeStep } from '../../rules/bedtimeSteps'
import { instantOf, numberOf } from '../../rules/records'
import { sleepEndGuess, wakeWindowForecast } from '../../rules/sleepForecasts'
import { countsAsSleep } from '../../rules/sleepModels'
import type { Baby } from '../baby'
import { lastHeadSide } from '../sleeps'
import { newest, rowsIn, since } from './dated'
import { type Entries, FORECAST_MS, guessText, type Moment } from './entries'
import { sleepView } from './views'

/**
 * The sleep that goes on takes the place of the last one in what is shown and forecast; its
 * questions and forecasts rest on the sleeps of the recent forecast time only.
 */
export function sleepPart({ sleeps }: Entries, baby: Baby, { now, today }: Moment) {
  const lately = rowsIn(since(sleeps, now - FORECAST_MS))
  // A sleep without an end is the one that goes on.
  const open = sleeps.find(({ row }) => !row.endedAt)?.row
  // Stays undefined while a sleep goes on, and is handed back so: dashboardScene then tells no
  // best sleep.
  const last = open ? undefined : newest(sleeps, countsAsSleep)?.row
  const shown = open ?? last
  const known = lately.map(sleepView)
  // Null when the family set no number, and the product below keeps that null instead of turning
  // it into 0. A set 90 becomes 5,400,000 ms.
  const ownMinutes = numberOf(baby.wakeOwnMin)
  return {
    last,
    wake: baby.birthDate
      ? wakeWindowForecast(ageBaseDate({ ...baby, birthDate: baby.birthDate }, now), known, shown, {
          origin: today,
          now,
          ownMs: ownMinutes && ownMinutes * MINUTE_MS,
          bedtime: bedtimeStep(numberOf(baby.bedGoalMin), known, today)?.at,
        })
      : null,
    sleep: shown
      ? {
          id: shown.id,
          startedAt: shown.startedAt,
          endedAt: shown.endedAt ?? null,
          headSide: shown.headSide ?? null,
          headTurns: shown.headTurns ?? null,
        }
      : null,
    lastHeadSide: lastHeadSide(lately),
    ask: open ? guessText(sleepEndGuess(known, instantOf(open.startedAt), { origin: today })) : null,
  }
}
