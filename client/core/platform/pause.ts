/** The pause in which a family wants no reminders. */

import { quietly } from './jobs'
import { safeGet, safeRemove, safeSet } from './storage'
import { createNotifier } from './store'

const PAUSE = 'nuvika.pause'
const changes = createNotifier()

export const isPaused = () => safeGet(PAUSE) !== null

/** Takes over the pause as the profile tells it; a profile that doesn't tell changes nothing. */
export function applyPause(pause: { at: string } | null | undefined): void {
  if (pause === undefined) return
  const wasPaused = isPaused()
  if (pause) safeSet(PAUSE, pause.at)
  else safeRemove(PAUSE)
  if (isPaused() !== wasPaused) changes.notify()
}

/** Hears when the pause begins or ends; answers how to stop that. */
export const onPauseChange = (listener: () => void) => changes.on(() => void quietly(listener))

export const clearPause = () => safeRemove(PAUSE)
