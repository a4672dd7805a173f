import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { LogoutPending } from '../../../core/session/ending'
import { useAuth } from '../../../core/session/profile'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusKept } from '../../../kit/focus'
import { LongWait } from '../../../kit/LongWait'
import { leaveAccount } from '../account/leaveAccount'
import { storyErrorText } from '../content/errorText'
import styles from './Leaving.module.css'

type LeavingProps = {
  canLogOut: boolean
  canDelete: boolean
  /** The family has left, and nothing of it is on this device any more. */
  onLeft: () => Promise<unknown>
}

/** The ways out of an account: until the next sign-in, or for good. */
export function Leaving({ canLogOut, canDelete, onLeft }: LeavingProps) {
  const auth = useAuth()
  const [isBusy, setBusy] = useState(false)
  const [failure, setFailure] = useState<unknown>()
  useFocusKept(isBusy)
  const outcome = useRef<HTMLParagraphElement>(null)
  useEffect(() => outcome.current?.scrollIntoView({ block: 'nearest' }), [failure])

  async function leave(deletes: boolean) {
    setBusy(true)
    setFailure(undefined)
    try {
      // Who was told what still waits, and taps again, gives it up.
      await leaveAccount(auth, { deletes, discard: failure instanceof LogoutPending })
      await onLeft()
    } catch (error) {
      setFailure(error)
      setBusy(false)
    }
  }

  return (
    <>
      {canLogOut && (
        <button
          type="button"
          class={classes(controls.quiet, styles.leave)}
          disabled={isBusy}
          onClick={() => leave(false)}
        >
          {translate('sat.logout')}
        </button>
      )}
      {canDelete && <Deletion isBusy={isBusy} onDelete={() => leave(true)} />}
      {isBusy && <LongWait class={classes(controls.note, styles.outcome)} />}
      {failure !== undefined && (
        <p ref={outcome} class={classes(controls.note, controls.error, styles.outcome)} role="alert">
          {failure instanceof LogoutPending ? failure.message : storyErrorText(failure)}
        </p>
      )}
    </>
  )
}

function Deletion({ isBusy, onDelete }: { isBusy: boolean; onDelete: () => void }) {
  const [isAsking, setAsking] = useState(false)
  const place = useFollowed(isAsking)
  return (
    <div ref={place}>
      {isAsking ? (
        <section class={styles.card}>
          <p>{translate('st.set.deleteText')}</p>
          <div class={controls.two}>
            <button type="button" class={controls.second} onClick={() => setAsking(false)}>
              {translate('set.keep')}
            </button>
            <button type="button" class={controls.danger} disabled={isBusy} onClick={onDelete}>
              {translate('set.deleteForever')}
            </button>
          </div>
        </section>
      ) : (
        <button
          type="button"
          class={classes(controls.quiet, styles.leave, styles.delete)}
          onClick={() => setAsking(true)}
        >
          {translate('set.deleteAccount')}
        </button>
      )}
    </div>
  )
}

/** A place whose pressed button gives way to others: the focus and the view go with it. */
function useFollowed(shown: boolean) {
  const place = useRef<HTMLDivElement>(null)
  const last = useRef(shown)
  useLayoutEffect(() => {
    if (last.current === shown) return
    last.current = shown
    place.current?.querySelector('button')?.focus({ preventScroll: true })
    place.current?.firstElementChild?.scrollIntoView({ block: 'nearest' })
  }, [shown])
  return place
}
