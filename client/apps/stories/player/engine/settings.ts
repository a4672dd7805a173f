import { safeGet, safeSet } from '../../../../core/platform/storage'

export const SPEEDS = [0.7, 0.8, 0.9, 1, 1.1, 1.2, 1.3] as const

const SPEED_KEY = 'stories.speed'
const NOISE_KEY = 'stories.noise'

export function readSpeed(): number {
  const stored = safeGet(SPEED_KEY)
  return SPEEDS.find((speed) => String(speed) === stored) ?? 1
}

export function saveSpeed(speed: number) {
  safeSet(SPEED_KEY, String(speed))
}

/** Whether quiet white noise follows a story. */
export const isAfterStoryNoiseOn = () => safeGet(NOISE_KEY) !== '0'

export function setAfterStoryNoise(on: boolean) {
  safeSet(NOISE_KEY, on ? '1' : '0')
}
