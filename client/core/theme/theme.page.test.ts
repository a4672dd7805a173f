/*
 * Checks the look and the travelling preferences in a real document with real page storage. The
 * engine starts once for all tests, and its outcome is read from the root element's dataset and
 * the theme-color tag. Storage is emptied after each test, but the theme module's own state and
 * the dataset are not, so a test that darkens the frame has to undo it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  applyPrefs,
  collectSyncedPrefs,
  forgetSyncedPrefs,
  isSyncedPrefKey,
  onSyncedPrefChange,
} from './prefs'
import { readNightHours, setDarkChrome, setNightHours, setTheme, startThemeEngine } from './theme'

const { dataset } = document.documentElement
/**
 * The theme code only fills in a tag that it finds, so this one has to exist before the engine
 * starts.
 */
const chrome = document.head.appendChild(document.createElement('meta'))
chrome.name = 'theme-color'
startThemeEngine({ light: '#f6efe2', dark: '#14132b' })

beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => {
  vi.useRealTimers()
  localStorage.clear()
})

const at = (hour: number, minute = 0) => vi.setSystemTime(new Date(2026, 0, 5, hour, minute))

// For 8-20 the night lies within one day, so 19:59 is dark and 20:00 is light. The last row has a
// dash that the pattern rejects; a real 7-9 would make 8:00 dark.
test.each<[hours: string, hour: number, minute: number, look: string]>([
  ['', 5, 59, 'dark'],
  ['', 6, 0, 'light'],
  ['', 21, 0, 'dark'],
  ['8-20', 19, 59, 'dark'],
  ['8-20', 20, 0, 'light'],
  // What is no pair of hours means the usual night.
  ['22-22', 21, 0, 'dark'],
  ['24-6', 12, 0, 'light'],
  ['7–9', 8, 0, 'light'],
])('with night hours "%s" it is at %d:%d %s', (hours, hour, minute, look) => {
  localStorage.setItem('nuvika.nightHours', hours)
  at(hour, minute)
  setTheme('auto')
  expect(dataset.theme).toBe(look)
})

test('night hours are kept only when they are hours, and only when they are unusual', () => {
  expect([setNightHours(20, 7), readNightHours()]).toEqual([true, [20, 7]])
  expect([setNightHours(20, 20), setNightHours(24, 6), readNightHours()]).toEqual([false, false, [20, 7]])
  // The fractions are cut off, which leaves 21 and 6, the usual night, so the key is removed.
  expect([setNightHours(21.7, 6.2), localStorage.getItem('nuvika.nightHours')]).toEqual([true, null])
})

test('a dark frame around the page leaves the page as it is', () => {
  setTheme('rose')
  // The engine was given colours for light and dark alone, so rose takes its frame colour from the
  // defaults.
  expect([dataset.theme, dataset.palette, chrome.content]).toEqual(['light', 'rose', '#fff0f4'])
  setDarkChrome(true)
  expect([dataset.theme, dataset.palette, chrome.content]).toEqual(['light', 'rose', '#14132b'])
  setDarkChrome(false)
  setTheme('light')
  expect([dataset.palette, chrome.content]).toEqual([undefined, '#f6efe2'])
})

test('only the person’s own preferences travel', () => {
  const keys = [
    'nuvika.theme',
    'nuvika.outfit.home',
    'nuvika.outfit.seenAt',
    'nuvika.lastMl:kid-1',
    'nuvika.lastMl:',
    `nuvika.medsHidden.${'x'.repeat(65)}`,
    'nuvika.lang',
    'stories.welcomed',
  ]
  expect(keys.filter(isSyncedPrefKey)).toEqual(['nuvika.theme', 'nuvika.outfit.home', 'nuvika.lastMl:kid-1'])
})

test('preferences from elsewhere replace the page’s, and only its own changes are heard', () => {
  const heard: unknown[] = []
  const stop = onSyncedPrefChange((...change) => heard.push(change))
  const seen: unknown[] = []
  const see = ({ key, newValue }: StorageEvent) => seen.push([key, newValue])
  addEventListener('storage', see)

  localStorage.setItem('nuvika.theme', 'dark')
  localStorage.setItem('nuvika.theme', 'dark')
  localStorage.setItem('stories.welcomed', '1')
  sessionStorage.setItem('nuvika.theme', 'rose')
  localStorage.setItem('nuvika.spoon', '5')
  expect(heard).toEqual([
    ['nuvika.theme', 'dark'],
    ['nuvika.spoon', '5'],
  ])

  const long = 'x'.repeat(16_385)
  const incoming = { 'nuvika.theme': null, 'nuvika.milk': 'both', 'nuvika.places': long, 'nuvika.lang': 'de' }
  // The null for the theme is no text to write, yet its key is present, so the removal pass spares
  // the stored value. The spoon is absent from the table and goes.
  expect(applyPrefs(incoming)).toEqual({ changed: ['nuvika.milk', 'nuvika.spoon'], theme: false })
  expect(seen).toEqual([
    ['nuvika.milk', 'both'],
    ['nuvika.spoon', null],
  ])
  expect(collectSyncedPrefs()).toEqual({ 'nuvika.theme': 'dark', 'nuvika.milk': 'both' })
  expect(forgetSyncedPrefs()).toBe(true)
  expect([collectSyncedPrefs(), heard.length]).toEqual([{}, 2])
  stop()
  removeEventListener('storage', see)
})
