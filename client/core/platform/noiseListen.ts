import { platform } from './app'
import { quietly } from './jobs'
import { Noise } from './native/noise'

/** Lets an Android phone listen for the child while its screen is off, under a lasting notice with these texts. */
export function setNoiseListen(on: boolean, title = '', text = '') {
  if (platform() === 'android') void quietly(() => Noise.listen({ on, title, text }))
}
