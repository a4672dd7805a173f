/*
 * Checks the day labels and the start of each speaker's run against a fixed now, January 15, 2027,
 * 19:00.
 */
import { expect, test } from 'vitest'
import { days } from './days'

test('messages stand under their days, and a speaker is named once in a row', () => {
  const now = new Date(2027, 0, 15, 19, 0).getTime()
  const at = (...date: [number, number, number, number]) => new Date(...date).toISOString()
  const thread = [
    { fromDev: false, at: at(2026, 11, 30, 21) },
    { fromDev: true, at: at(2027, 0, 2, 9) },
    { fromDev: false, at: at(2027, 0, 14, 23) },
    { fromDev: true, at: at(2027, 0, 15, 1) },
    { fromDev: true, at: at(2027, 0, 15, 8) },
    { fromDev: false, at: at(2027, 0, 15, 18) },
  ].map((message, id) => ({ id: String(id), text: '', ...message }))
  // December lies in another year and so shows it. The messages of 1:00 and 8:00 share day and
  // speaker, so the second has neither label nor first.
  expect(days(thread, now).map(({ day, first }) => [day, first])).toEqual([
    ['December 30, 2026', true],
    ['January 2', true],
    ['Yesterday', true],
    ['Today', true],
    [null, false],
    [null, true],
  ])
})
