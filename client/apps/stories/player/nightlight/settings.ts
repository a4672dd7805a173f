/** How the parent likes the night light; kept on this device. */

import { isNative } from '../../../../core/platform/app'
import { readChoice, readSwitch, safeGet, safeSet, saveSwitch } from '../../../../core/platform/storage'
import { BRIGHTEST, DIMMEST, LIGHT_TONES, type LightTone, snapBrightness } from '../../sounds/light/look'
import { isAfterStoryNoiseOn } from '../engine/settings'

export const LIGHT_MODES = ['screen', 'heroes', 'orb'] as const
/** For how many minutes the light goes on after the story. */
export const LIGHT_TAILS = ['0', '15', '30'] as const

export type LightMode = (typeof LIGHT_MODES)[number]
export type LightTail = (typeof LIGHT_TAILS)[number]

export type NightLightSettings = {
  mode: LightMode
  tone: LightTone
  /** 10 to 100 in steps of 5. */
  brightness: number
  /** The light follows the voice. */
  pulse: boolean
  tail: LightTail
}

const USUAL_BRIGHTNESS = 75

const KEYS = {
  mode: 'stories.lightMode',
  tone: 'stories.lightTone',
  brightness: 'stories.lightBright',
  pulse: 'stories.lightPulse',
  tail: 'stories.lightTail',
} as const

export function readNightLight(): NightLightSettings {
  // The white noise that follows a story lasts for half an hour, and the light with it.
  const usualTail = isNative() && isAfterStoryNoiseOn() ? '30' : '15'
  return {
    mode: readChoice(KEYS.mode, LIGHT_MODES) ?? 'screen',
    tone: readChoice(KEYS.tone, LIGHT_TONES) ?? 'warm',
    brightness: readBrightness(),
    pulse: readSwitch(KEYS.pulse) !== false,
    tail: readChoice(KEYS.tail, LIGHT_TAILS) ?? usualTail,
  }
}

export function saveNightLight({ pulse, ...words }: Partial<NightLightSettings>) {
  if (pulse !== undefined) saveSwitch(KEYS.pulse, pulse)
  if (words.mode) safeSet(KEYS.mode, words.mode)
  if (words.tone) safeSet(KEYS.tone, words.tone)
  if (words.brightness) safeSet(KEYS.brightness, String(words.brightness))
  if (words.tail) safeSet(KEYS.tail, words.tail)
}

function readBrightness(): number {
  const stored = Number(safeGet(KEYS.brightness))
  return stored >= DIMMEST && stored <= BRIGHTEST ? snapBrightness(stored) : USUAL_BRIGHTNESS
}
