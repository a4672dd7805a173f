/** Whether somebody looks at the app. */

import { isNative } from './app'
import { quietly } from './jobs'
import { AppPlugin } from './native/app'

/** Calls back whenever the page is seen again; answers how to stop that. */
export function onSeen(callback: () => void): () => void {
  const check = () => {
    if (!document.hidden) callback()
  }
  document.addEventListener('visibilitychange', check)
  return () => document.removeEventListener('visibilitychange', check)
}

/** The same, and also when the phone says that the app was opened again. */
export function onReturn(callback: () => void): () => void {
  const stop = onSeen(callback)
  const listening = isNative()
    ? quietly(() => AppPlugin.addListener('appStateChange', ({ isActive }) => isActive && callback()))
    : undefined
  return () => {
    stop()
    void listening?.then((listener) => listener?.remove())
  }
}

/** Watches, until it is stopped, whether the page gets out of sight: what is slow then is slow for a reason. */
export function watchHiding(): { wasHidden: () => boolean; stop: () => void } {
  let wasHidden = document.hidden
  const note = () => {
    wasHidden ||= document.hidden
  }
  document.addEventListener('visibilitychange', note)
  return { wasHidden: () => wasHidden, stop: () => document.removeEventListener('visibilitychange', note) }
}
