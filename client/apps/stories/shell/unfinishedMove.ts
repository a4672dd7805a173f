import { useEffect } from 'preact/hooks'
import { quietly, singleFlight } from '../../../core/platform/jobs'
import { watchNetwork } from '../../../core/request/hosts'
import { loadedProfile } from '../../../core/session/loadedProfile'
import { isLocalMode, isMoveUnfinished } from '../../../core/session/modes'
import { useAuth } from '../../../core/session/profile'
import { useLatest } from '../../../kit/latest'

const isCalm = async () => !(await (await import('../updates/busy')).isPageBusy(false))

/** Goes on with a diary's move that was broken off: at the start, and when the connection or the family comes back. */
export function useUnfinishedMove(onMoved: () => Promise<unknown>) {
  const latest = useLatest({ auth: useAuth(), onMoved })
  useEffect(() => {
    const goOn = singleFlight(() =>
      quietly(async () => {
        // An account's diary moves once it is known whose it is, and that nobody shares it.
        const isKnown = isLocalMode() || loadedProfile.get() !== undefined
        if (document.hidden || !isMoveUnfinished() || !isKnown) return
        const { finishMove } = await import('../../../diary/move/finish')
        if (!(await finishMove(isCalm))) return
        const { auth, onMoved } = latest.current
        auth.forgetMe()
        await quietly(() => auth.reload())
        await onMoved()
      }),
    )
    void goOn()
    document.addEventListener('visibilitychange', goOn)
    const stops = [watchNetwork(() => void goOn()), loadedProfile.on(() => void goOn())]
    return () => {
      document.removeEventListener('visibilitychange', goOn)
      for (const stop of stops) stop()
    }
  }, [])
}
