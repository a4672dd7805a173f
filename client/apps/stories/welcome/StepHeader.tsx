/*
 * Draws the row above a question: the way back, a bar of marks and the way past, all led by props.
 * The bar takes its label from the element with the id "question", which the page around it has to
 * supply.
 */
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { BackIcon } from '../../../kit/icons'
import styles from './Welcome.module.css'

/**
 * The count in at begins with 1: at 2 of 4 steps, the marks with index 0 and 1 are filled, the
 * present step included.
 */
type StepHeaderProps = { at: number; steps: number; onBack: () => void; onSkip: () => void }

/** How far the first run has come, the way back, and the way past it. */
export const StepHeader = ({ at, steps, onBack, onSkip }: StepHeaderProps) => (
  <header class={styles.steps}>
    <button
      type="button"
      class={classes(controls.bare, styles.back)}
      aria-label={translate('stock.back')}
      onClick={onBack}
    >
      <BackIcon />
    </button>
    <span
      class={styles.way}
      role="progressbar"
      aria-labelledby="question"
      aria-valuemin={1}
      aria-valuemax={steps}
      aria-valuenow={at}
    >
      {Array.from({ length: steps }, (_, step) => (
        <i key={step} class={step < at ? styles.done : undefined} />
      ))}
    </span>
    <button type="button" class={styles.skip} onClick={onSkip}>
      {translate('wq.skip')}
    </button>
  </header>
)
