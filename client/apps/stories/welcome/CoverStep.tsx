/*
 * Draws the cover of the first run: a heading, a line of text and two buttons. It keeps no state
 * of its own, and each button only calls the callback it was given, so the caller decides what
 * follows a press.
 */
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { usePageFocus } from '../../../kit/pageFocus'
import styles from './CoverStep.module.css'

type CoverStepProps = { onStart: () => void; onSignIn: () => void }

/** The first words that a family reads in the app. */
export function CoverStep({ onStart, onSignIn }: CoverStepProps) {
  const heading = usePageFocus<HTMLHeadingElement>()
  return (
    <main class={styles.words}>
      <h1 ref={heading} tabIndex={-1}>
        {translate('st.wel.title')}
      </h1>
      <p>{translate('st.wel.text')}</p>
      <button type="button" class={controls.main} onClick={onStart}>
        {translate('sat.start')}
      </button>
      <button type="button" class={controls.quiet} onClick={onSignIn}>
        {translate('st.wel.signIn')}
      </button>
    </main>
  )
}
