import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { openerOf, useAuth } from '../../../core/session/profile'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusKept } from '../../../kit/focus'
import { LongWait } from '../../../kit/LongWait'
import { useAttempts } from '../account/attempts'
import { leaveAccount } from '../account/leaveAccount'
import { Question } from '../account/Question'
import { TroubleNote } from '../account/Trouble'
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
  const { busy, trouble, attempt } = useAttempts()
  useFocusKept(busy)

  const signOut = () =>
    attempt(async ({ discard }) => {
      // Nobody could sign in again to what only this device opens; once that is known, other ways are offered here.
      const isUnknown = openerOf(auth.me) === 'unknown'
      if (isUnknown && openerOf((await quietly(() => auth.reload())) ?? null) === 'device') return
      await leaveAccount(auth, { discard })
      await onLeft()
    })
  const remove = () =>
    attempt(async () => {
      await leaveAccount(auth, { deletes: true })
      await onLeft()
    })

  return (
    <>
      {canLogOut && (
        <button type="button" class={classes(controls.quiet, styles.leave)} disabled={busy} onClick={signOut}>
          {translate('sat.logout')}
        </button>
      )}
      {/* What a sign-out would lose is no question of a deletion. */}
      {trouble?.losses && <TroubleNote trouble={trouble} class={styles.outcome} />}
      {canDelete && <Deletion isBusy={busy} onDelete={remove} />}
      {busy && <LongWait class={classes(controls.note, styles.outcome)} />}
      {!trouble?.losses && <TroubleNote trouble={trouble} class={styles.outcome} />}
    </>
  )
}

function Deletion({ isBusy, onDelete }: { isBusy: boolean; onDelete: () => void }) {
  const [isAsking, setAsking] = useState(false)
  const place = useFollowed(isAsking)
  return (
    <div ref={place} class={classes(isAsking && styles.question)}>
      {isAsking ? (
        <Question words={<p>{translate('st.set.deleteText')}</p>}>
          <button type="button" class={controls.second} disabled={isBusy} onClick={() => setAsking(false)}>
            {translate('set.keep')}
          </button>
          <button type="button" class={controls.danger} disabled={isBusy} onClick={onDelete}>
            {translate('set.deleteForever')}
          </button>
        </Question>
      ) : (
        <button
          type="button"
          class={classes(controls.quiet, styles.leave, styles.delete)}
          disabled={isBusy}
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
    place.current?.scrollIntoView({ block: 'nearest' })
  }, [shown])
  return place
}
