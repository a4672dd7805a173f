/** How the parent likes the night light; kept on this device. */

import { isNative } from '../../../../core/platform/app'
import { savedChoice, savedStore, savedSwitch } from '../../../../core/platform/store'
import { BRIGHTEST, DIMMEST, LIGHT_TONES, type LightTone, snapBrightness } from '../../light/look'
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

const settings = {
  mode: savedChoice('stories.lightMode', LIGHT_MODES, 'screen'),
  tone: savedChoice('stories.lightTone', LIGHT_TONES, 'warm'),
  brightness: savedStore('stories.lightBright', soundBrightness, 75),
  pulse: savedSwitch('stories.lightPulse', true),
  tail: savedChoice<LightTail | 'usual'>('stories.lightTail', LIGHT_TAILS, 'usual'),
}

function soundBrightness(stored: unknown): number | undefined {
  const isSound = typeof stored === 'number' && stored >= DIMMEST && stored <= BRIGHTEST
  return isSound ? snapBrightness(stored) : undefined
}

export function readNightLight(): NightLightSettings {
  const tail = settings.tail.get()
  // The white noise that follows a story lasts for half an hour, and the light with it.
  const usualTail = isNative() && isAfterStoryNoiseOn() ? '30' : '15'
  return {
    mode: settings.mode.get(),
    tone: settings.tone.get(),
    brightness: settings.brightness.get(),
    pulse: settings.pulse.get(),
    tail: tail === 'usual' ? usualTail : tail,
  }
}

export function saveNightLight({ mode, tone, brightness, pulse, tail }: Partial<NightLightSettings>) {
  if (mode) settings.mode.set(mode)
  if (tone) settings.tone.set(tone)
  if (brightness) settings.brightness.set(brightness)
  if (pulse !== undefined) settings.pulse.set(pulse)
  if (tail) settings.tail.set(tail)
}
