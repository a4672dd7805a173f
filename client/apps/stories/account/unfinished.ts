import { useEffect } from 'preact/hooks'
import { quietly, singleFlight, tryAll } from '../../../core/platform/jobs'
import { safeGet } from '../../../core/platform/storage'
import { watchNetwork } from '../../../core/request/hosts'
import { endRefusedSession } from '../../../core/session/ending'
import { useAuth } from '../../../core/session/profile'
import { refusal } from '../../../core/session/refusal'
import { getToken } from '../../../core/session/token'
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

  useEffect(() => {
    const clear = () =>
      quietly(async () => {
        if (refusal.get() !== 'none') await tryAll(clearRefused, latest.current.onLeft)
      })
    void clear()
    const stops = [refusal.on(clear), watchNetwork(clear)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
}

/** Leaves nothing of a family whose session the service has ended. */
const clearRefused = singleFlight(async () => {
  const isEnded = refusal.get() === 'ended'
  // Whoever has signed in since must not lose their own downloads at each start, should one of them refuse to go.
  if (getToken()) refusal.remove()
  await tryAll(endRefusedSession, async () => {
    // What only the service could give back stays with a family that may still find its account.
    if (isEnded) await (await import('./belongings')).forgetRefused()
  })
  refusal.remove()
})
