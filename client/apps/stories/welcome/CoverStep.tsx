import { useState } from 'preact/hooks'
import tall from '/assets/stories/welcome.webp'
import wide from '/assets/stories/welcome-wide.webp'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import styles from './CoverStep.module.css'

type CoverStepProps = { onStart: () => void; onSignIn: () => void }

/** The first thing a family sees of the app. */
export function CoverStep({ onStart, onSignIn }: CoverStepProps) {
  const [hasPicture, setPicture] = useState(false)
  return (
    <main class={styles.cover}>
      <picture class={styles.picture}>
        <source media="(orientation: landscape)" srcset={wide} />
        <img
          class={classes(!hasPicture && styles.coming)}
          src={tall}
          alt=""
          onLoad={() => setPicture(true)}
        />
      </picture>
      <section class={styles.words}>
        <h1>{translate('st.wel.title')}</h1>
        <p>{translate('st.wel.text')}</p>
        <button type="button" class={controls.main} onClick={onStart}>
          {translate('sat.start')}
        </button>
        <button type="button" class={controls.quiet} onClick={onSignIn}>
          {translate('st.wel.signIn')}
        </button>
      </section>
    </main>
  )
}
