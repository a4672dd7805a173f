import { TapIcon } from '../../../../kit/moreIcons'
import { SPOT_DUST } from '../../content/spots'
import styles from './spots.module.css'

/** Golden dust that drifts over a place nobody has touched yet. */
export const Sparkles = () =>
  SPOT_DUST.map(([left, top, delay]) => (
    <span
      key={delay}
      class={styles.sparkle}
      style={{ left: `${left}%`, top: `${top}%`, animationDelay: `${delay}s` }}
    />
  ))

/** Shows where a finger is wanted. */
export const TapHint = () => (
  <span class={styles.hint}>
    <TapIcon />
  </span>
)
