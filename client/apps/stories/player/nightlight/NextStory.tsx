/*
 * Shows which story comes next and how many seconds remain, with one button to open it now and one
 * to stop. It counts nothing itself: the seconds come from the parent, which also has to act on
 * onStop. Only the ring moves on its own.
 */
import { useState } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { PlayIcon } from '../../../../kit/icons'
import type { UpNext } from '../book/props'
import { COUNTDOWN_SECONDS } from '../countdown'
import styles from './NextStory.module.css'

type NextStoryProps = { story: UpNext; seconds: number; onStop: () => void }

/** The next story, about to open by itself. */
export function NextStory({ story, seconds, onStop }: NextStoryProps) {
  // The ring runs by itself, from wherever the countdown was when it came into view.
  const [passed] = useState(COUNTDOWN_SECONDS - seconds)
  // A negative delay starts the ring partway: if 3 of 5 seconds are left at first sight, passed is
  // 2 and the ring begins two seconds in. Passed stays fixed afterwards, or each new second would
  // shift the running ring.
  return (
    <div class={styles.next}>
      <button type="button" class={styles.open} onClick={() => story.onOpen()}>
        <span class={styles.disc}>
          <PlayIcon />
          <svg viewBox="0 0 56 56" aria-hidden="true">
            <circle cx="28" cy="28" r="26.5" pathLength="100" style={{ animationDelay: `${-passed}s` }} />
          </svg>
        </span>
        <span class={styles.words}>
          <small>{translate('st.auto.in', { s: seconds })}</small>
          <span class={classes(controls.title, styles.title)} dir="auto">
            {story.title}
          </span>
        </span>
      </button>
      <button type="button" class={styles.stop} onClick={onStop}>
        {translate('st.auto.stop')}
      </button>
    </div>
  )
}
