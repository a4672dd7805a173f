import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { Sheet } from '../../../kit/Sheet'
import { soonText } from './soon'

/** Stands in for a screen that this version of the app doesn't have. */
export default function NotYet({ onClose }: { onClose: () => void }) {
  return (
    <Sheet title={soonText('title')} onClose={onClose}>
      <p>{soonText('text')}</p>
      <button type="button" class={controls.main} onClick={onClose}>
        {translate('act.done')}
      </button>
    </Sheet>
  )
}
