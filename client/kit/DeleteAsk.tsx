/*
 * Draws a confirmation sheet that keeps no state of its own. Closing the sheet counts as keeping,
 * and only the danger button calls onDelete; neither button hides the sheet, so the caller has to
 * stop rendering it.
 */
import { translate } from '../core/text/catalogue'
import controls from './controls.module.css'
import styles from './DeleteAsk.module.css'
import { Sheet } from './Sheet'

type DeleteAskProps = {
  title: string
  /** What would be lost. */
  what: string
  /** The deleting button's own word. */
  act?: string
  /**
   * Called by the first button and by the sheet's own onClose.
   */
  onKeep: () => void
  onDelete: () => void
}

/** Asks before something is gone for good. */
export function DeleteAsk({ title, what, act, onKeep, onDelete }: DeleteAskProps) {
  return (
    <Sheet title={title} onClose={onKeep}>
      <p class={styles.what}>{what}</p>
      <div class={controls.two}>
        <button type="button" class={controls.main} onClick={onKeep}>
          {translate('set.keep')}
        </button>
        <button type="button" class={controls.danger} onClick={onDelete}>
          {act ?? translate('act.delete')}
        </button>
      </div>
    </Sheet>
  )
}
