import type { ComponentChildren } from 'preact'
import controls from '../../../kit/controls.module.css'
import styles from './Question.module.css'

/** What would be lost, over the buttons that decide about it. */
export const Question = ({ words, children }: { words: ComponentChildren; children: ComponentChildren }) => (
  <section class={styles.card}>
    <div class={styles.words}>{words}</div>
    <div class={controls.two}>{children}</div>
  </section>
)
