import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import styles from './CoverStep.module.css'

type CoverStepProps = { onStart: () => void; onSignIn: () => void }

/** The first words that a family reads in the app. */
export const CoverStep = ({ onStart, onSignIn }: CoverStepProps) => (
  <main class={styles.words}>
    <h1>{translate('st.wel.title')}</h1>
    <p>{translate('st.wel.text')}</p>
    <button type="button" class={controls.main} onClick={onStart}>
      {translate('sat.start')}
    </button>
    <button type="button" class={controls.quiet} onClick={onSignIn}>
      {translate('st.wel.signIn')}
    </button>
  </main>
)
