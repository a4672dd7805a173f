import { Drawing } from '../../../../kit/Drawing'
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
    <Drawing>
      <path d="M9.6 13.4V6.1c0-1 .7-1.7 1.6-1.7s1.6.7 1.6 1.7v5l4.4 1c1 .2 1.6 1.1 1.5 2.1l-.6 3.4c-.3 1.6-1.5 2.6-3.1 2.6h-2.5c-1 0-1.9-.4-2.5-1.2l-3.5-4.4c-.5-.7-.4-1.6.3-2.1.6-.4 1.4-.4 1.9.1z" />
    </Drawing>
  </span>
)
