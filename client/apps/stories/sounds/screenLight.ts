import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { Noise } from '../../../core/platform/native/noise'
import { screenLock } from '../../../core/platform/screenLock'

const keepLit = screenLock()

/** Keeps the screen lit for the night light beside a sleep sound; the level goes from 0 to 1. */
export function setNightLight(on: boolean, level: number) {
  if (isNative()) void quietly(() => Noise.light({ on, level }))
  else keepLit(on)
}
