/** Pictures load for eyes: only visible time counts, and a page that wakes looks after its pictures. */

import { onReturn } from '../../../core/platform/presence'

/** A page that is busy for longer than this can't take what has come meanwhile: the rest doesn't count. */
const STEP_MS = 500

/** Calls back after so much uninterrupted visibility of a page that was free to work; answers how to cancel that. */
export function afterVisibleTime(ms: number, callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const wait = (left: number) => {
    timer = setTimeout(
      () => {
        if (left > STEP_MS) return wait(left - STEP_MS)
        cancel()
        callback()
      },
      Math.min(left, STEP_MS),
    )
  }
  const restart = () => {
    clearTimeout(timer)
    if (!document.hidden) wait(ms)
  }
  const cancel = () => {
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', restart)
  }
  document.addEventListener('visibilitychange', restart)
  restart()
  return cancel
}

const sleepers = new Set<() => void>()
let stopListening: (() => void) | undefined

/** Calls back when the page is seen again or the network returns; answers how to stop that. */
export function onWake(callback: () => void): () => void {
  sleepers.add(callback)
  stopListening ??= listen()
  return () => {
    sleepers.delete(callback)
    if (sleepers.size > 0) return
    stopListening?.()
    stopListening = undefined
  }
}

function listen(): () => void {
  const wake = () => {
    for (const callback of [...sleepers]) callback()
  }
  const wakeIfSeen = () => {
    if (!document.hidden) wake()
  }
  const stopReturns = onReturn(wake)
  addEventListener('pageshow', wakeIfSeen)
  addEventListener('online', wakeIfSeen)
  return () => {
    stopReturns()
    removeEventListener('pageshow', wakeIfSeen)
    removeEventListener('online', wakeIfSeen)
  }
}
