/*
 * Shows a sheet with a picture, a few words and one button; it keeps no state, and button and
 * sheet share one onClose, so the caller decides when it goes.
 */
import patiencePicture from '../../../../assets/stories/case-patience.webp'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Sheet } from '../../../kit/Sheet'
import styles from './NotYet.module.css'

/** Stands in for a screen that this version of the app doesn't have. */
export default function NotYet({ onClose }: { onClose: () => void }) {
  // The picture only decorates: with an empty alt, screen readers pass over it.
  return (
    <Sheet title={translate('st.soon.title')} onClose={onClose}>
      <div class={styles.words}>
        <span class={classes(controls.cut, styles.picture)}>
          <img src={patiencePicture} alt="" />
        </span>
        <p>{translate('st.soon.text')}</p>
        <button type="button" class={controls.main} onClick={onClose}>
          {translate('whatsNew.ok')}
        </button>
      </div>
    </Sheet>
  )
}
