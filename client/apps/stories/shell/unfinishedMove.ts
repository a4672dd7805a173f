import { useEffect } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { watchNetwork } from '../../../core/request/hosts'
import { isMoveUnfinished } from '../../../core/session/modes'
import { useAuth } from '../../../core/session/profile'
import { useLatest } from '../../../kit/latest'

const isCalm = async () => !(await (await import('../updates/busy')).isPageBusy(false))

/** Goes on with a diary's move that was broken off: at the start, and when the connection or the family comes back. */
export function useUnfinishedMove(onMoved: () => Promise<unknown>) {
  const latest = useLatest({ auth: useAuth(), onMoved })
  useEffect(() => {
    const goOn = () =>
      quietly(async () => {
        if (document.hidden || !isMoveUnfinished()) return
        const { finishMove } = await import('../../../diary/move/finish')
        if (!(await finishMove(isCalm))) return
        const { auth, onMoved } = latest.current
        auth.forgetMe()
        await quietly(() => auth.reload())
        await onMoved()
      })
    void goOn()
    document.addEventListener('visibilitychange', goOn)
    const stop = watchNetwork(() => void goOn())
    return () => {
      document.removeEventListener('visibilitychange', goOn)
      stop()
    }
  }, [])
}
