import { useEffect } from 'preact/hooks'
import { todayKey } from '../../../core/platform/clock'
import { onReturn } from '../../../core/platform/presence'
import { useLatest } from '../../../kit/latest'

const STALE_AFTER_MS = 300_000

/** Loads again when the family comes back on a new day, or five minutes after the last such load. */
export function useReturn(reload: () => void) {
  const latest = useLatest(reload)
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
