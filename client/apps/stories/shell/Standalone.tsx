/*
 * Shows one fixed page, a picture with a heading and a few words, and leads on through an ordinary
 * link to the root of the site.
 */
import welcomePicture from '../../../../assets/stories/welcome.webp'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import type { LinkedPage } from './links'
import styles from './Standalone.module.css'

/** Stands in for the pages that links open, until the app has them. */
export default function Standalone(_: LinkedPage) {
  // The props are taken but not read, so each linked page looks the same.
  return (
    <main class={styles.page}>
      <img class={styles.picture} src={welcomePicture} alt="" />
      <div class={styles.words}>
        <h1>{translate('st.soon.link')}</h1>
        <p>{translate('st.soon.linkText')}</p>
        <a class={controls.main} href="/">
          {translate('st.soon.open')}
        </a>
      </div>
    </main>
  )
}
