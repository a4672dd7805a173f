import { clamp } from '../../../core/platform/numbers'

/** No light at night has anything blue in it. */
export const LIGHT_TONES = ['warm', 'red'] as const
export type LightTone = (typeof LIGHT_TONES)[number]

export const DIMMEST = 10
export const BRIGHTEST = 100
const STEP = 5

export function snapBrightness(wanted: number): number {
  return clamp(Math.round(wanted / STEP) * STEP, DIMMEST, BRIGHTEST)
}
export const BRIGHTNESS = { min: DIMMEST, max: BRIGHTEST, step: STEP }
