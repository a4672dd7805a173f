/*
 * Covers solid food and what surrounds it: grouping portions into meals, weighing them, placing
 * them among other feedings, reading a parent's note on a reaction, and planning feedings across a
 * clock change. The portions come from one small builder, and most checks compare whole results,
 * so the order of meals counts too.
 */
import { describe, expect, it } from 'vitest'
import { SOLID_FOODS } from '../tables/foods'
import { feedPlanSlots } from './feedPlan'
import { groupMeals, halfSpoonText, isFoodKey, latestMeal, mealDishNames, mealsAsFeedings } from './meals'
import type { Portion } from './records'
import { markNoReaction, normSolidReaction } from './solidReactions'

/**
 * The time doubles as id and food, so the joined name of a meal shows which portions went into it.
 */
const portion = (time: string, more: Portion = {}): Portion => ({
  id: time,
  at: `2026-03-09T${time}Z`,
  food: time,
  ...more,
})

describe('meals', () => {
  it('are portions of one dish, or such as follow closely', () => {
    // Only the gap to the previous loose portion counts: 12:00 and 12:50 share a meal through
    // 12:20, while 31 minutes are too many. A dish keeps together over any gap and does not break
    // the loose meal around it. Water and portions without a readable time make no meal.
    const tables: [portions: Portion[], meals: string[]][] = [
      [[portion('12:00'), portion('12:20'), portion('12:50')], ['12:00 + 12:20 + 12:50']],
      [
        [portion('12:00'), portion('12:31')],
        ['12:00', '12:31'],
      ],
      [
        [
          portion('12:00'),
          portion('12:10', { mealId: 'stew' }),
          portion('12:25'),
          portion('13:10', { mealId: 'stew' }),
        ],
        ['12:00 + 12:25', '12:10 + 13:10'],
      ],
      [
        [
          portion('12:00', { foodKey: 'water' }),
          portion('12:05', { at: 'noon' }),
          portion('12:06', { at: null }),
        ],
        [],
      ],
    ]
    for (const [portions, meals] of tables) {
      expect(mealsAsFeedings(portions).map(({ food }) => food)).toEqual(meals)
      // Portions are sorted before grouping, so the order in which they arrive must not matter.
      expect(groupMeals(portions.toReversed())).toEqual(groupMeals(portions))
    }
  })

  it('weigh what their spoons hold', () => {
    // Two half teaspoons are one of 5 ml, taken as 5 g, plus 30 g makes 35. Three halves give 7.5,
    // rounded to 8.
    const spoons = portion('12:00', { halfSpoons: 2, spoon: 'tsp' })
    expect(mealsAsFeedings([spoons, portion('12:10', { grams: 30 })])[0]?.grams).toBe(35)
    expect(mealsAsFeedings([{ ...spoons, halfSpoons: 3 }])[0]?.grams).toBe(8)
    expect([1, 2, 3].map(halfSpoonText)).toEqual(['½', '1', '1½'])
  })

  it('stand among the feedings', () => {
    // 13:00+01:00 is 12:00Z, the same moment as the first portion, and in a tie the feeding wins.
    // A portion one minute later takes over.
    const bottle = { id: 'bottle', at: '2026-03-09T13:00+01:00' }
    expect(latestMeal(bottle, [portion('12:00')])).toBe(bottle)
    expect(latestMeal(bottle, [portion('12:01')])).toMatchObject({ kind: 'solid', id: '12:01' })
    expect(latestMeal(null, [portion('12:00', { foodKey: 'water' })])).toBeNull()
    // The soup has a single portion, so it gets no combined name.
    const dish = ['12:00', '12:01'].map((time) => portion(time, { mealId: 'stew' }))
    expect([...mealDishNames([...dish, portion('12:02', { mealId: 'soup' })])]).toEqual([
      ['stew', '12:00 + 12:01'],
    ])
  })

  it('are of foods that the diary knows', () => {
    expect(new Set(SOLID_FOODS.map(({ key }) => key)).size).toBe(107)
    expect(SOLID_FOODS.filter(({ regions }) => regions)).toHaveLength(40)
    expect(SOLID_FOODS.find(({ key }) => key === 'peanut')).toEqual({
      key: 'peanut',
      category: 'protein',
      src: ['nhsFoodsAvoid', 'aapAllergens', 'cdcChoking'],
      allergen: true,
    })
    expect(['water', 'apple', 'Apple', 'constructor', null].map(isFoodKey)).toEqual([
      true,
      true,
      false,
      false,
      false,
    ])
  })
})

describe('a reaction to a new food', () => {
  const reactionAt = '2026-03-09T12:00Z'

  it('is none when the parent wrote so', () => {
    // A bare 'реакция' is not a no, nor are words that merely begin like one, such as 'Norway'.
    const texts = {
      none: ['нет', ' No! ', 'Ні.', 'Реакции не было', 'реакция нет', 'Реакций небыло.'],
      some: ['нет, но потом сыпь', 'реакция', 'Norway', '', 'not yet'],
    }
    // A cleared `reactionAt` means that the text was read as no reaction.
    const isOk = (reactionText: string) => markNoReaction({ reactionAt, reactionText }).reactionAt === null
    expect(texts.none.filter(isOk)).toEqual(texts.none)
    expect(texts.some.filter(isOk)).toEqual([])
  })

  it('is one when there is a photo of it, and keeps since when all was well', () => {
    const sent = { reactionAt, reactionText: 'нет' }
    // The photo outweighs the written no, and the very same object comes back.
    expect(normSolidReaction(sent, { photoId: 'rash' })).toBe(sent)
    const well = { reactionAt: null, reactionText: null }
    // The time of the note becomes `okAt` only when none is stored; an earlier one is left alone.
    expect(normSolidReaction(sent)).toEqual({ ...well, okAt: reactionAt })
    expect(normSolidReaction(sent, { okAt: '2026-03-01T12:00Z' })).toEqual(well)
  })
})

it('plans each feeding once, also in an hour that comes twice', () => {
  const plan = {
    tz: 'Europe/Berlin',
    slots: [
      { t: '02:30', ml: 90 },
      { t: '21:00', ml: 120 },
    ],
  }
  // Berlin sets its clocks back that night, so 02:30 comes at 00:30Z and again at 01:30Z; only the
  // second is planned. 21:00 on the 24th is 19:00Z, exactly the start of the range, and is left
  // out, while 20:00Z at its end is included.
  const feedings = feedPlanSlots(plan, Date.parse('2026-10-24T19:00Z'), Date.parse('2026-10-25T20:00Z'))
  expect(feedings.map(({ at, ml }) => [new Date(at).toISOString(), ml])).toEqual([
    ['2026-10-25T01:30:00.000Z', 90],
    ['2026-10-25T20:00:00.000Z', 120],
  ])
})
