import { useEffect, useRef } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { todayKey } from '../../../core/platform/clock'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'

const STALE_AFTER_MS = 300_000

/** Calls back whenever somebody comes back to the app; answers how to stop. */
export function onReturn(callback: () => void): () => void {
  const onVisible = () => {
    if (document.visibilityState === 'visible') callback()
  }
  document.addEventListener('visibilitychange', onVisible)
  const listening = isNative()
    ? quietly(() => AppPlugin.addListener('appStateChange', ({ isActive }) => isActive && callback()))
    : undefined
  return () => {
    document.removeEventListener('visibilitychange', onVisible)
    void listening?.then((listener) => listener?.remove())
  }
}

/** Loads again when the family comes back on a new day, or five minutes after the last such load. */
export function useReturn(reload: () => void) {
  const latest = useRef(reload)
  latest.current = reload
  useEffect(() => {
    let loaded = { at: Date.now(), day: todayKey() }
    return onReturn(() => {
      const now = { at: Date.now(), day: todayKey() }
      if (now.day === loaded.day && now.at - loaded.at <= STALE_AFTER_MS) return
      loaded = now
      latest.current()
    })
  }, [])
}
