/** Reminders of the meals that a family has planned, every day at their times. */

import { parseJson, stringsOf } from '../../../core/platform/outside'
import { isPaused } from '../../../core/platform/pause'
import { safeGet } from '../../../core/platform/storage'
import { isolated } from '../../../core/text/locale'
import { currentLang, translate } from '../../../core/text/lookup'
import { minutesOf } from '../../rules/calendar'
import { diaryText } from '../../texts'
import { scheduler } from './scheduler'
import { setNotices } from './setNotices'

export type MealPlan = { babyId: string; items: readonly { time: string; name: string }[] }
/** By the ids of the children. */
type Names = ReadonlyMap<string, string | null | undefined>
type MealReminder = { hour: number; minute: number; body: string }

const MOST_MEALS = 100

export const mealRemindOn = (childId: string): boolean =>
  stringsOf(parseJson(safeGet('nuvika.mealRemind'))).includes(childId)

export function planMealReminders(
  plans: readonly MealPlan[],
  names: Names,
  isOn: (childId: string) => boolean,
): MealReminder[] {
  const meals = plans
    .filter(({ babyId }) => isOn(babyId))
    .flatMap(({ babyId, items }) => {
      const name = names.size > 1 && names.get(babyId)
      return items.map((meal) => {
        const minutes = minutesOf(meal.time)
        const body = name
          ? translate('a11y.named', { name: isolated(name), value: isolated(meal.name) })
          : meal.name
        return { hour: Math.floor(minutes / 60), minute: minutes % 60, body }
      })
    })
  return meals.slice(0, MOST_MEALS)
}

export const scheduleMealReminders = scheduler(
  'meal',
  'Напоминания режима питания:',
  (work, plans: readonly MealPlan[], names: Names) => {
    const meals = isPaused() ? [] : planMealReminders(plans, names, mealRemindOn)
    const notices = meals.map(({ body, ...on }) => ({
      title: diaryText(currentLang, 'meal.title'),
      body,
      schedule: { on, allowWhileIdle: true },
    }))
    return setNotices('meal', notices, work)
  },
)
