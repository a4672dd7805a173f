import { readChoice, readSwitch, safeSet, saveSwitch } from '../../../../core/platform/storage'

export const SPEEDS = [0.7, 0.8, 0.9, 1, 1.1, 1.2, 1.3] as const

const SPEED_KEY = 'stories.speed'
const NOISE_KEY = 'stories.noise'

export const readSpeed = (): number => readChoice(SPEED_KEY, SPEEDS) ?? 1

export const saveSpeed = (speed: number) => safeSet(SPEED_KEY, String(speed))

/** Whether quiet white noise follows a story. */
export const isAfterStoryNoiseOn = () => readSwitch(NOISE_KEY) !== false

export const setAfterStoryNoise = (isOn: boolean) => saveSwitch(NOISE_KEY, isOn)
