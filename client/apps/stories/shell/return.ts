import { useEffect, useRef } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { dayKey } from '../../../kit/calendar'

const STALE_AFTER_MS = 300_000

/** Loads again when the family comes back on a new day, or five minutes after the last such load. */
export function useReturn(reload: () => void) {
  const latest = useRef(reload)
  latest.current = reload

  useEffect(() => {
    let loaded = markNow()
    const onReturn = () => {
      const now = markNow()
      if (now.day === loaded.day && now.at - loaded.at <= STALE_AFTER_MS) return
      loaded = now
      latest.current()
    }
    const onVisible = () => {
      if (document.visibilityState === 'visible') onReturn()
    }
    document.addEventListener('visibilitychange', onVisible)
    const listening = isNative()
      ? quietly(() => AppPlugin.addListener('appStateChange', ({ isActive }) => isActive && onReturn()))
      : undefined
    return () => {
      document.removeEventListener('visibilitychange', onVisible)
      void listening?.then((handle) => handle?.remove())
    }
  }, [])
}

const markNow = () => ({ at: Date.now(), day: dayKey(new Date()) })
