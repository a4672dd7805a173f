/** Solid food: how much a portion is, which portions make a meal, and meals among the other feedings. */

import { FOOD_KEYS } from '../tables/foods'
import { byText, type Feeding, inOrder, instantOf, type Portion } from './records'

/** A portion with this food key is a drink, not food. */
export const WATER_KEY = 'water'
export const SPOONS = ['tsp', 'tbsp'] as const
/** Millilitres of a spoon; as grams they are near enough. */
export const SPOON_ML = { tsp: 5, tbsp: 15 }

const MEAL_GAP_MS = 1_800_000

/** A meal in the shape of a feeding, so that both can stand in one list. */
export type MealRow = Pick<Portion, 'id' | 'at'> & {
  kind: 'solid'
  food: string
  grams: number
  parts: Portion[]
  amountMl: null
  side: null
  startedAt: null
  endedAt: null
  resumedAt: null
  durationMs: null
}

export const isWater = ({ foodKey }: Pick<Portion, 'foodKey'>): boolean => foodKey === WATER_KEY

export const isFoodKey = (value: unknown): value is string =>
  typeof value === 'string' && (value === WATER_KEY || FOOD_KEYS.has(value))

export const portionGrams = ({ grams, halfSpoons, spoon }: Portion): number =>
  grams ?? Math.round(((halfSpoons ?? 0) * SPOON_ML[spoon ?? 'tsp']) / 2)

/** Half spoons as a parent writes them: 1½. */
export const halfSpoonText = (halfSpoons: number): string =>
  `${Math.floor(halfSpoons / 2) || ''}${halfSpoons % 2 ? '½' : ''}`

/** Portions of one dish are a meal; the others are one as long as they follow closely on each other. */
export function groupMeals<P extends Portion>(portions: readonly P[]): P[][] {
  const keyOf = ({ id, food }: P) => id ?? food ?? ''
  const eaten = portions
    .map((portion) => ({ portion, at: instantOf(portion.at) }))
    .filter(({ portion, at }) => !isWater(portion) && !Number.isNaN(at))
    .sort((a, b) => a.at - b.at || byText(keyOf(a.portion), keyOf(b.portion)))

  const meals: P[][] = []
  const dishes = new Map<string, P[]>()
  let loose: P[] = []
  let looseAt = Number.NEGATIVE_INFINITY
  for (const { portion, at } of eaten) {
    const { mealId } = portion
    const known = mealId ? dishes.get(mealId) : at - looseAt <= MEAL_GAP_MS && loose
    const meal = known || []
    if (!known) meals.push(meal)
    meal.push(portion)
    if (mealId) dishes.set(mealId, meal)
    else [loose, looseAt] = [meal, at]
  }
  return meals
}

const namesOf = (meal: readonly Portion[]) => meal.map(({ food }) => food ?? '').join(' + ')

export const mealsAsFeedings = (portions: readonly Portion[]): MealRow[] =>
  groupMeals(portions).map((meal) => ({
    id: meal[0]?.id,
    at: meal[0]?.at,
    kind: 'solid',
    food: namesOf(meal),
    grams: meal.reduce((sum, portion) => sum + portionGrams(portion), 0),
    parts: meal.map(({ id, at, food, foodKey = null, mealId = null, halfSpoons, spoon, grams = null }) => ({
      id,
      at,
      food,
      foodKey,
      mealId,
      halfSpoons,
      spoon,
      grams,
    })),
    amountMl: null,
    side: null,
    startedAt: null,
    endedAt: null,
    resumedAt: null,
    durationMs: null,
  }))

/** The newest of the last feeding and the meals; of one moment it is the feeding. */
export function latestMeal<F extends Pick<Feeding, 'at'>>(
  lastFeeding: F | null | undefined,
  portions: readonly Portion[],
): F | MealRow | null {
  const rows = feedingsWithMeals({ feedings: lastFeeding ? [lastFeeding] : [], portions })
  const newest = instantOf(rows.at(-1)?.at)
  return rows.find(({ at }) => instantOf(at) === newest) ?? null
}

type Dashboard<F> = {
  lastMeal?: F | MealRow | null
  lastFeeding?: F | null
  since?: { portions?: readonly Portion[] }
}

export const lastMealOf = <F extends Pick<Feeding, 'at'>>(dashboard: Dashboard<F> | null | undefined) =>
  dashboard
    ? (dashboard.lastMeal ?? latestMeal(dashboard.lastFeeding, dashboard.since?.portions ?? []))
    : null

/** All of a day that fills a stomach, oldest first; of one moment the feedings come first. */
export function feedingsWithMeals<F extends Pick<Feeding, 'id' | 'at'>>(day: {
  feedings: readonly F[]
  portions?: readonly Portion[]
}): (F | MealRow)[] {
  const rows = [...inOrder(day.feedings, ({ at }) => at), ...mealsAsFeedings(day.portions ?? [])]
  return rows
    .map((row) => ({ row, at: instantOf(row.at) }))
    .sort((a, b) => a.at - b.at)
    .map(({ row }) => row)
}

/** What a dish of several portions was made of, by its meal id. */
export const mealDishNames = (portions: readonly Portion[]): Map<string, string> =>
  new Map(
    groupMeals(portions).flatMap((meal) => {
      const id = meal[0]?.mealId
      return id && meal.length > 1 ? [[id, namesOf(meal)] as const] : []
    }),
  )
