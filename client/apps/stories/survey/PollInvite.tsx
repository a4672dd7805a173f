import { useEffect, useState } from 'preact/hooks'
import type { PollKind } from '../../../../shared/stories/poll'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CloseIcon } from '../../../kit/icons'
import { PollIcon } from '../../../kit/moreIcons'
import { RoundButton } from '../../../kit/RoundButton'
import { notePollLaunch } from '../support/usage'
import { markPollDone, type PollOccasion, pickPollInvite } from './invitation'
import styles from './PollInvite.module.css'

/** Home may have been drawn before the first invitation came; later ones come with it. */
let hasCome = false

/** Invites a parent to the survey while there is an occasion for it. */
export function PollOffer(props: { ownStories: number; onOpen: (occasion: PollOccasion) => void }) {
  const [, setClosed] = useState(false)
  // A family that comes back after a while is asked on that very day.
  useState(() => notePollLaunch())
  const occasion = pickPollInvite(props.ownStories)
  if (!occasion) return null
  return (
    <PollInvite kind={occasion.kind} onOpen={() => props.onOpen(occasion)} onClose={() => setClosed(true)} />
  )
}

/** Closed, it doesn't come again. */
export function PollInvite(props: { kind: PollKind; onOpen: () => void; onClose: () => void }) {
  const [isLate] = useState(!hasCome)
  useEffect(() => {
    hasCome = true
  }, [])
  const close = () => {
    markPollDone()
    props.onClose()
  }
  return (
    <section class={classes(controls.card, styles.invite, isLate && styles.late)}>
      <span class={classes(styles.icon, controls.softPeach)}>
        <PollIcon />
      </span>
      <div class={controls.words}>
        <b>{translate(props.kind === 'risk' ? 'st.poll.title.risk' : 'st.poll.title.like')}</b>
        <small>{translate('st.poll.sub')}</small>
      </div>
      <button type="button" class={styles.go} onClick={props.onOpen}>
        {translate('st.poll.go')}
      </button>
      <RoundButton name={translate('st.poll.later')} class={styles.close} onClick={close}>
        <CloseIcon />
      </RoundButton>
    </section>
  )
}
