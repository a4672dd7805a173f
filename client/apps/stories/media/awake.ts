/** Pictures load for eyes: only visible time counts, and a page that wakes looks after its pictures. */

import { onReturn } from '../../../core/platform/presence'

/** Calls back after so much uninterrupted visibility; answers how to cancel that. */
export function afterVisibleTime(ms: number, callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const restart = () => {
    clearTimeout(timer)
    if (document.hidden) return
    timer = setTimeout(() => {
      cancel()
      callback()
    }, ms)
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
