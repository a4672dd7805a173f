import { quietly } from '../core/platform/jobs'

/** Changes the screen; what is new fades in over what was there, once. Browsers that can't do that change it at once. */
export function fade(change: () => void) {
  if (!('startViewTransition' in document) || matchMedia('(prefers-reduced-motion: reduce)').matches) {
    return change()
  }
  void quietly(() => document.startViewTransition(change).ready)
}
