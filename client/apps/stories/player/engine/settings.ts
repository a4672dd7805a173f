import { savedChoice, savedSwitch, useStore } from '../../../../core/platform/store'

export const SPEEDS = [0.7, 0.8, 0.9, 1, 1.1, 1.2, 1.3] as const

const speed = savedChoice<number>('stories.speed', SPEEDS, 1)
export const readSpeed = speed.get
export const saveSpeed = speed.set

const noise = savedSwitch('stories.noise', true)
/** Whether quiet white noise follows a story. */
export const isAfterStoryNoiseOn = noise.get
export const useAfterStoryNoise = () => useStore(noise)
export const setAfterStoryNoise = noise.set
