import { useEffect } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { safeGet } from '../../../core/platform/storage'
import { watchNetwork } from '../../../core/request/hosts'
import { refusedSessions } from '../../../core/session/ending'
import { useAuth } from '../../../core/session/profile'
import { useLatest } from '../../../kit/latest'
import { SIGN_IN, SIGN_OUT } from './notes'

type Report = () => Promise<unknown>

/** Goes on, at the start and whenever the connection comes back, with a sign-in or a sign-out that was broken off. */
export function useUnfinished(onSignedIn: Report, onLeft: Report) {
  const latest = useLatest({ auth: useAuth(), onSignedIn, onLeft })
  useEffect(() => {
    const goOn = async () => {
      const { auth, onSignedIn, onLeft } = latest.current
      if (safeGet(SIGN_OUT) !== null) {
        await (await import('./leaveAccount')).finishLeaving(auth)
        await onLeft()
      }
      if (safeGet(SIGN_IN) === null) return
      if (await (await import('./takeSession')).finishSession(auth)) await onSignedIn()
    }
    void quietly(goOn)
    return watchNetwork(() => void quietly(goOn))
  }, [])

  useEffect(
    () =>
      refusedSessions.on(async (isFinal) => {
        // What only the service could give back stays with a family that may still find its account.
        if (isFinal) await quietly(async () => (await import('./belongings')).forgetStories())
        await latest.current.onLeft()
      }),
    [],
  )
}
