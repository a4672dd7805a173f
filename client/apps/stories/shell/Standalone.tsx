import welcomePicture from '../../../../assets/stories/welcome.webp'
import controls from '../../../kit/controls.module.css'
import type { LinkedPage } from './links'
import styles from './Standalone.module.css'
import { soonText } from './soon'

/** Stands in for the pages that links open, until the app has them. */
export default function Standalone(_: LinkedPage) {
  return (
    <main class={styles.page}>
      <img class={styles.picture} src={welcomePicture} alt="" />
      <div class={styles.words}>
        <h1>{soonText('link')}</h1>
        <p>{soonText('linkText')}</p>
        <a class={controls.main} href="/">
          {soonText('open')}
        </a>
      </div>
    </main>
  )
}
