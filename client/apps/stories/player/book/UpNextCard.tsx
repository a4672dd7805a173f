import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { PlayIcon } from '../../../../kit/icons'
import { Cover } from '../../art/Cover'
import type { UpNext } from './props'
import styles from './UpNextCard.module.css'

type UpNextCardProps = { a: UpNext; countdownSec?: number; isHeld?: boolean }

export function UpNextCard({ a, countdownSec, isHeld }: UpNextCardProps) {
  const isCounting = countdownSec !== undefined
  const line = () => {
    if (isCounting) return translate('st.auto.in', { s: countdownSec })
    if (a.label) return a.label
    return a.count ? translate('st.more.count', a.count) : translate('st.more.next')
  }
  return (
    <button type="button" class={styles.card} onClick={() => a.onOpen()}>
      <span class={classes(controls.cut, styles.cover)}>
        <Cover id={a.cover ?? a.title} art={a.art} anim={a.anim} still eager />
      </span>
      <span class={styles.words}>
        <small>{line()}</small>
        <span class={classes(controls.title, styles.title)} dir="auto">
          {a.title}
        </span>
        {a.meta && <small>{a.meta}</small>}
      </span>
      <span class={classes(controls.disc, styles.disc)}>
        <PlayIcon />
        {isCounting && (
          <svg class={classes(styles.ring, isHeld && styles.held)} viewBox="0 0 66 66" aria-hidden="true">
            <circle cx="33" cy="33" r="31.5" pathLength="100" />
          </svg>
        )}
      </span>
    </button>
  )
}
