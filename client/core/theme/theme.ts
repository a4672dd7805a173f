/** Day and night: the look that the family chose, or that the hour asks for. */

import { Capacitor } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import { isNative } from '../platform/app'
import { quietly } from '../platform/jobs'
import { AppTheme, type ShellTheme } from '../platform/native/appTheme'
import { onReturn } from '../platform/presence'
import { safeGet, safeRemove, safeSet } from '../platform/storage'
import { createNotifier, useStore } from '../platform/store'
import {
  areNightHours,
  isNightHour,
  isUsualNight,
  NIGHT_HOURS_KEY,
  type NightHours,
  readNightHours,
} from './nightHours'

export { readNightHours } from './nightHours'

export type ThemeChoice = 'auto' | 'light' | 'dark' | 'rose' | 'lavender'
type ThemeAuto = 'hours' | 'system'
type Look = 'light' | 'dark'
type Colours = Record<Look, string>

const THEME_KEY = 'nuvika.theme'
const AUTO_KEY = 'nuvika.themeAuto'
const CHOICES: readonly ThemeChoice[] = ['light', 'dark', 'rose', 'lavender']
const TURN_CHECK_MS = 60_000

/** For the browser's frame, where the app's own colours don't reach. */
const DEFAULT_CHROME_COLOURS = { light: '#fff7f1', dark: '#17131c', rose: '#fff0f4', lavender: '#f1edfb' }

let appColours: Colours | undefined
let override: ThemeChoice | null = null
let hasDarkChrome = false
let chromeColour: string | undefined
const changes = createNotifier()
const systemDark = globalThis.matchMedia?.('(prefers-color-scheme: dark)')

/** Applies the look, and keeps it right as hours pass and the system changes. Called once, by the entry. */
export function startThemeEngine(colours: Colours) {
  appColours = colours
  applyNow()
  setInterval(applyNow, TURN_CHECK_MS)
  systemDark?.addEventListener('change', applyNow)
  onReturn(applyNow)
}

const applyNow = () => applyTheme(themeChoice())

export const themeChoice = (): ThemeChoice => override ?? storedChoice()

function storedChoice(): ThemeChoice {
  const stored = safeGet(THEME_KEY)
  return CHOICES.find((choice) => choice === stored) ?? 'auto'
}

export const themeAutoMode = (): ThemeAuto => (safeGet(AUTO_KEY) === 'system' ? 'system' : 'hours')

export function setTheme(choice: ThemeChoice) {
  keep(THEME_KEY, choice === 'auto' ? null : choice)
  applyTheme(choice)
  changes.notify()
}

export function setThemeAuto(mode: ThemeAuto) {
  keep(AUTO_KEY, mode === 'hours' ? null : mode)
  reapplyTheme()
}

/** Answers false, and changes nothing, for hours that are none or the same. */
export function setNightHours(from: number, to: number): boolean {
  const hours: NightHours = [Math.trunc(from), Math.trunc(to)]
  if (!areNightHours(hours)) return false
  keep(NIGHT_HOURS_KEY, isUsualNight(hours) ? null : hours.join('-'))
  reapplyTheme()
  return true
}

/** After the settings were written from elsewhere. */
export function reapplyTheme() {
  applyNow()
  changes.notify()
}

/** Shows another look than the family's own; null ends it. */
export function setThemeOverride(choice: ThemeChoice | null) {
  override = choice
  reapplyTheme()
}

/** Darkens what the phone draws around the page, whatever the page's look. */
export function setDarkChrome(isDark: boolean) {
  hasDarkChrome = isDark
  applyNow()
}

/** Gives the browser's frame the colour of what lies at the page's upper edge; none ends it. */
export function setChromeColour(colour?: string) {
  chromeColour = colour
  applyNow()
}

export function useTheme(): ThemeChoice {
  useStore(changes)
  return themeChoice()
}

export function useThemeAuto(): ThemeAuto {
  useStore(changes)
  return themeAutoMode()
}

export function useNightHours(): NightHours {
  useStore(changes)
  return readNightHours()
}

function keep(key: string, value: string | null) {
  if (value === null) safeRemove(key)
  else safeSet(key, value)
}

export function applyTheme(choice: ThemeChoice) {
  if (typeof document === 'undefined') return
  const look = lookOf(choice)
  const palette = choice === 'rose' || choice === 'lavender' ? choice : undefined
  const { dataset } = document.documentElement
  dataset.theme = look
  if (palette) dataset.palette = palette
  else delete dataset.palette
  tellShell(choice, look)

  const chrome = hasDarkChrome ? 'dark' : (palette ?? look)
  const ownColour = chrome === 'light' || chrome === 'dark' ? appColours?.[chrome] : undefined
  document
    .querySelector('meta[name="theme-color"]')
    ?.setAttribute('content', chromeColour ?? ownColour ?? DEFAULT_CHROME_COLOURS[chrome])
  if (isNative()) {
    void quietly(() => StatusBar.setStyle({ style: chrome === 'dark' ? Style.Dark : Style.Light }))
  }
}

function lookOf(choice: ThemeChoice): Look {
  if (choice !== 'auto') return choice === 'dark' ? 'dark' : 'light'
  const isDark =
    themeAutoMode() === 'system'
      ? Boolean(systemDark?.matches)
      : isNightHour(new Date().getHours(), readNightHours())
  return isDark ? 'dark' : 'light'
}

function tellShell(choice: ThemeChoice, look: Look) {
  if (!Capacitor.isPluginAvailable('AppTheme')) return
  const theme: ShellTheme = { mode: choice }
  if (appColours) theme.bg = appColours[look]
  const hours = readNightHours()
  if (choice === 'auto' && themeAutoMode() === 'system') theme.autoBy = 'system'
  else if (choice === 'auto' && !isUsualNight(hours)) {
    theme.autoBy = 'hours'
    theme.nightFrom = hours[0]
    theme.nightTo = hours[1]
  }
  void quietly(() => AppTheme.set(theme))
}
