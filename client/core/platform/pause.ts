/** The pause in which a family wants no reminders. */
import { quietly } from './jobs'
import { safeGet, safeRemove, safeSet } from './storage'

const PAUSE = 'nuvika.pause'
const listeners = new Set<() => void>()

export const isPaused = () => safeGet(PAUSE) !== null

/** Takes over the pause as the profile tells it; a profile that doesn't tell changes nothing. */
export function applyPause(pause: { at: string } | null | undefined): void {
  if (pause === undefined) return
  const wasPaused = isPaused()
  if (pause) safeSet(PAUSE, pause.at)
  else safeRemove(PAUSE)
  if (isPaused() === wasPaused) return
  for (const listener of [...listeners]) void quietly(listener)
}

/** Hears when the pause begins or ends; answers how to stop that. */
export function onPauseChange(listener: () => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

export const clearPause = () => safeRemove(PAUSE)
