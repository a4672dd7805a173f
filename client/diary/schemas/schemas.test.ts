/*
 * Checks the diary's schemas by feeding them plain values, without a server or a store. Where only
 * acceptance matters, a case goes through passes; where trimming, order or a replaced value
 * matters, the parsed result is compared. Many cases spread a single change over a valid base, so
 * that a refusal can be put down to that change. The tests share nothing but constants and can run
 * in any order.
 */
import { expect, test } from 'vitest'
import * as z from 'zod/mini'
import { FORMULA_FIELDS } from '../tables/formulaFields'
import { dailyTimes } from './dailyTimes'
import { FORMULA_MARKETS, formulaPer100ml, formulaProduct } from './formulas'
import { lenientDay, lenientInt, lenientRowBase, lenientSixHoursMs, lenientTime } from './imports'
import { labResult } from './labs'
import { photoBooks } from './photoBook'
import { supplyItem } from './supplies'

const ID = '7f91b946-03ee-4b5f-b71a-831365e50fa8'
/**
 * Drops the reason for a refusal; a test that needs the message calls safeParse itself.
 */
const passes = (schema: z.ZodMiniType, value: unknown) => schema.safeParse(value).success

test('a formula says what is in 100 ml of it', () => {
  // Pins the size of both tables, so adding a field or a country means changing these numbers too.
  expect([FORMULA_FIELDS.length, FORMULA_MARKETS.length]).toEqual([56, 39])
  // The table says no more than 'text' here; the cases below show that the schema is stricter for
  // this key.
  expect(FORMULA_FIELDS[3]).toEqual({
    key: 'wheyCasein',
    type: 'text',
    label: 'Сыворотка : казеин',
    group: 'Основное',
  })
  const compositions: [composition: object, isValid: boolean][] = [
    [{ energyKcal: 67 }, true],
    [{ protein: -1 }, false],
    [{ wheyCasein: '60:40' }, true],
    [{ wheyCasein: '60 : 40' }, false],
    [{ carbSources: [] }, false],
    [{ carbSources: ['honey'] }, false],
    [{ hmo: ['2′-FL'], organic: true }, true],
  ]
  for (const [composition, isValid] of compositions) {
    // The composition is the message, since a failure inside a loop wouldn't tell which one it
    // was.
    expect(passes(formulaPer100ml, composition), JSON.stringify(composition)).toBe(isValid)
  }
  // Valid as it stands: the spaces around the brand are there to be trimmed, and an empty line and
  // an empty composition are allowed.
  const product = {
    key: 'de:first-milk',
    brand: ' Milk ',
    maker: 'Dairy',
    line: '',
    name: 'First',
    stage: '12+',
    kind: 'standard',
    per100ml: {},
    source: 'https://dairy.example/first',
    sourceKind: 'maker',
    checked: '2026-03-09',
  }
  expect(formulaProduct.parse(product).brand).toBe('Milk')
  expect(passes(formulaProduct, { ...product, source: 'http://dairy.example/first' })).toBe(false)
  // A capital letter is enough to break the pattern of the key.
  expect(passes(formulaProduct, { ...product, key: 'de:First' })).toBe(false)
})

// The same event can pass for one kind of key and fail for another: 'buy' goes with an id and not
// with 'diapers', 'tracking' with 'formula' and not with an id.
test.each<[item: object, isValid: boolean]>([
  [{ key: 'diapers', type: 'count', amount: 3 }, true],
  [{ key: 'diapers', type: 'count', amount: 2.5 }, false],
  [{ key: 'diapers', type: 'buy', size: 400, count: 1 }, false],
  [{ key: ID, type: 'buy', size: 400, count: 1 }, true],
  [{ key: ID, type: 'add', amount: 3 }, false],
  [{ key: 'formula', type: 'tracking', on: true }, true],
  [{ key: ID, type: 'tracking', on: true }, false],
  [{ key: 'formula', type: 'void', target: ID }, false],
])('%o can happen to a stock: %s', (item, isValid) => {
  // Each row gets a valid id and time, so its result depends on its own fields. The time has no
  // seconds, which is also accepted.
  expect(passes(supplyItem, { id: ID, at: '2026-03-09T01:00+03:00', ...item })).toBe(isValid)
})

test('a milliliter holds no more than a gram of powder', () => {
  // Three scoops of 5 g are 15 g of powder, in 100 ml here. The same powder in 10 ml would be 1.5
  // g to a milliliter, and is refused below.
  const config = { size: 400, scoopG: 5, scoops: 3, readyMl: 100, remind: false, threshold: 0, enabled: true }
  const item = { id: ID, at: '2026-03-09T01:00:00Z', key: ID, type: 'configure', config }
  expect(passes(supplyItem, item)).toBe(true)
  const strong = supplyItem.safeParse({ ...item, config: { ...config, readyMl: 10 } })
  expect(strong.error?.issues.map(({ message }) => message)).toEqual(['err.invalid'])
})

test('a photo book has few photos to place', () => {
  // Counting from 100 keeps the ending at three digits up to 500, so each of the 401 ids is
  // different and still has the shape of a UUID.
  const focus = (count: number) =>
    Object.fromEntries(
      Array.from({ length: count }, (_, index) => [ID.slice(0, -3) + String(index + 100), [0, 1]]),
    )
  const months = { 12: { photos: [ID], paper: '#FFeedd' } }
  expect(passes(photoBooks, { 1: { months, focus: focus(400) }, 9: {} })).toBe(true)
  expect(passes(photoBooks, { 1: { focus: focus(401) } })).toBe(false)
  expect(passes(photoBooks, { 10: {} })).toBe(false)
})

test('of two meals with one name the first stays', () => {
  // Two different keys for the object, but one name once trimmed and lower-cased.
  const times = { Bath: '19:00', ' bath': '08:00', Walk: '10:00' }
  const items = Object.entries(times).map(([name, time]) => ({ name, time }))
  // ' bath' is dropped although it is earlier in the day, because repeats go by the order sent.
  // Sorting comes after, and puts 10:00 before 19:00.
  expect(dailyTimes.parse(items)).toEqual([items[2], items[0]])
  expect(passes(dailyTimes, [{ name: 'Late', time: '24:00' }])).toBe(false)
})

test('a result of a laboratory is kept as its report writes it', () => {
  const value = { name: 'pH', v: '7.2', lo: 7, hi: null }
  const result = { kind: 'urine', name: ' Urine ', values: [value] }
  expect(labResult.parse(result).name).toBe('Urine')
  // Each breaks one rule: a blank name, 81 characters, 41 values, a number where the report's text
  // belongs, and a text as a limit.
  const faulty = [
    { ...result, name: '   ' },
    { ...result, name: 'x'.repeat(81) },
    { ...result, values: Array(41).fill(value) },
    { ...result, values: [{ ...value, v: 7.2 }] },
    { ...result, values: [{ ...value, lo: '3.5' }] },
  ]
  // What is left over is what passed wrongly, so a failure shows the culprit itself.
  expect(faulty.filter((one) => passes(labResult, one))).toEqual([])
})

test('an imported row needs a time and an identity; a number that can’t be right is left out', () => {
  const row = z.object({ ...lenientRowBase, at: lenientTime, amountMl: lenientInt(1, 1000) })
  const base = { id: ID, babyId: ID, at: '2024-05-01T08:30:00Z' }
  const at = new Date(base.at)
  // A number that was never sent is not an error, so it isn't turned into null.
  expect(row.parse(base)).toEqual({ id: ID, babyId: ID, at })
  expect(row.parse({ ...base, at: at.getTime(), amountMl: 1000 })).toEqual({ ...base, at, amountMl: 1000 })
  // The first four fail the range or the type and are caught as null; null itself is allowed.
  for (const amountMl of [1001, 0, '5', 2.5, null]) {
    expect(row.parse({ ...base, amountMl }).amountMl).toBeNull()
  }
  const refused = [
    { at: null },
    { at: true },
    { at: 'yesterday' },
    { at: undefined },
    { id: 'x' },
    { note: 'x'.repeat(2001) },
  ]
  expect(refused.filter((fields) => passes(row, { ...base, ...fields }))).toEqual([])
  // Six hours in milliseconds is the last value kept; one more becomes null.
  expect([21_600_000, 21_600_001].map((ms) => lenientSixHoursMs.parse(ms))).toEqual([21_600_000, null])
  const days = ['2024-05-01', '2024-5-1', '2024-05-01T00:00:00Z']
  expect(days.map((day) => passes(lenientDay, day))).toEqual([true, false, false])
})
