/** What a family does at named times of the day, such as its meals. */

import * as z from 'zod/mini'
import { isTimeOfDay } from '../rules/calendar'
import { byText } from '../rules/records'
import { INVALID, list, text, whole } from './fields'

const MOST_TIMES = 8

export const timeOfDay = z.string().check(z.refine(isTimeOfDay, { error: INVALID }))
export const timesADay = whole(1, 8)

type NamedTime = { name: string; time: string }

/** In the order of the day. Where two have one name, the first of them stays. */
export const dailyTimes = z.pipe(
  list(z.object({ name: text(1, 40), time: timeOfDay }), MOST_TIMES).check(z.minLength(1)),
  z.transform((items: NamedTime[]) => {
    const names = items.map(({ name }) => name.toLowerCase())
    return items
      .filter((_, index) => names.indexOf(names[index] ?? '') === index)
      .sort((one, other) => byText(one.time, other.time))
  }),
)
