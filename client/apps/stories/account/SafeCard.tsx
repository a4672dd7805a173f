import type { ComponentChildren } from 'preact'
import togetherPicture from '../../../../assets/stories/safe-together.webp'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import styles from './SafeCard.module.css'

type SafeCardProps = {
  words: ComponentChildren
  /** Buttons under the words. */
  children?: ComponentChildren
}

/** What there is to know about keeping a family's stories, beside those who are safe together. */
export const SafeCard = ({ words, children }: SafeCardProps) => (
  <section class={styles.card}>
    <span class={classes(controls.cut, styles.picture)}>
      <img src={togetherPicture} alt="" />
    </span>
    <div class={styles.words}>{words}</div>
    {children && <div class={styles.actions}>{children}</div>}
  </section>
)
