/*
 * Checks how texts are looked up, put into plural forms and built into ages, durations and ranges,
 * against two small mocked tables. Both are loaded once, before the first test, because lookups
 * are synchronous and see only what is loaded. French and Hebrew are never loaded, so their cases
 * draw on the Russian table.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { formatDuration } from '../platform/duration'
import { ageText } from './age'
import { formatRange, hasTextKey, loadCatalogue, pluralIn, translateIn } from './catalogue'

vi.mock('../../../i18n/ru', () => ({
  default: {
    'a11y.back': 'Назад',
    'a11y.close': 'Закрыть {name}',
    'age.days.one': '{n} день',
    'age.days.few': '{n} дня',
    'age.days.many': '{n} дней',
    'age.days.other': '{n} дня',
    'age.mo.one': '{n} месяц',
    'age.mo.few': '{n} месяца',
    'age.mo.other': '{n} месяца',
    'age.y.one': '{n} год',
    'age.y.many': '{n} лет',
    'age.y.other': '{n} года',
    'age.ym': '{y} г. {mos}',
    'dur.now': 'сейчас',
    'dur.min': '{n} мин',
    'dur.h': '{n} ч',
    'dur.d': '{n} д',
    span: '{a} – {b}',
  },
}))
vi.mock('../../../i18n/en', () => ({
  default: {
    'a11y.back': 'Back',
    'age.days.one': '{n} day',
    'age.days.other': '{n} days',
    'age.mo.other': '{n} mo',
  },
}))

beforeAll(async () => {
  await Promise.all([loadCatalogue('ru'), loadCatalogue('en')])
})

test('a text falls back to Russian, then to its key, and keeps the placeholders that have no value', () => {
  expect(translateIn('en', 'a11y.back')).toBe('Back')
  // Null counts as no value and leaves the placeholder standing; 0 is a value and gets printed.
  expect(translateIn('en', 'a11y.close', { name: null })).toBe('Закрыть {name}')
  expect(translateIn('en', 'a11y.close', { name: 0 })).toBe('Закрыть 0')
  expect(translateIn('en', 'a11y.more', {})).toBe('a11y.more')
})

test('only texts of our own count as keys', () => {
  // `constructor` is inherited by plain objects, so the lookup has to ask for own keys.
  expect(['a11y.back', 'constructor', 'readOnly', 404, undefined].map(hasTextKey)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ])
})

// The form is chosen for n rounded to one decimal, while the text shows n as given: 1.04 counts as
// 1, but 1.05 as 1.1.
test.each<[lang: string, n: number, text: string]>([
  ['ru', 3, '3 дня'],
  ['ru', 11, '11 дней'],
  ['en', 1.04, '1.04 day'],
  ['en', 1.05, '1.05 days'],
  // French has a form for millions that only the Russian table knows.
  ['fr', 1_000_000, '1000000 дней'],
])('in %s, %d takes its own plural', (lang, n, text) => {
  expect(pluralIn(lang, 'age.days', n)).toBe(text)
})

test('a plural form that a language lacks is its own usual one', () => {
  // The form for 1 is `one`, which only the Russian table has here; taking it would give "1
  // месяц".
  expect(pluralIn('en', 'age.mo', 1)).toBe('1 mo')
})

test.each<[born: string, age: string]>([
  ['2026-03-31', '0 дней'],
  ['2026-02-28', '1 месяц'],
  ['2026-01-31', '2 месяца'],
  ['2025-03-31', '1 год'],
  ['2021-03-31', '5 лет'],
  ['2023-01-15', '3 г. 2 месяца'],
  ['2026-04-05', '0 дней'],
])('a child born on %s is %s old on 31 March', (born, age) => {
  // Born on 2023-01-15, a child has 3 × 12 + 3 − 1 = 38 full months: 3 years and 2 months. A birth
  // day still to come gives a negative count of days, which is raised to 0.
  expect(ageText(born, 'ru', new Date(2026, 2, 31, 9))).toBe(age)
})

test('a duration shows its two largest units', () => {
  const minute = 60_000
  // The last value is 1 day, 1 hour and 1 minute, and its minute is dropped.
  const texts = [59_999, 59 * minute, 60 * minute, 61 * minute, 1440 * minute, 1500 * minute + minute]
  expect(texts.map((ms) => formatDuration(ms, 'ru'))).toEqual([
    'сейчас',
    '59 мин',
    '1 ч',
    '1 ч\u00a01 мин',
    '1 д',
    '1 д\u00a01 ч',
  ])
})

test('right to left, our own words join the two ends of a range', () => {
  const hours = new Intl.DateTimeFormat('he', { hour: '2-digit', minute: '2-digit', timeZone: 'UTC' })
  const at = (hour: number) => new Date(Date.UTC(2026, 0, 5, hour))
  expect(formatRange('he', hours, at(9), at(11))).toBe('9:00 – 11:00')
  // With equal ends no part is marked as start or end, so the platform's own text comes back.
  expect(formatRange('he', hours, at(9), at(9))).toBe(hours.formatRange(at(9), at(9)))
})
