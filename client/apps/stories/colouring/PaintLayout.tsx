/** Where everything lies while a child paints, or waits for its page. */

import type { ComponentChildren } from 'preact'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import { CloseIcon } from '../../../kit/icons'
import { RoundButton } from '../../../kit/RoundButton'
import { FitIcon } from './icons'
import styles from './PaintLayout.module.css'

type PaintLayoutProps = {
  /** The page has yet to come: only the way back can be pressed. */
  isWaiting: boolean
  onBack: () => void
  exit: ComponentChildren
  /** Brings the whole page back into view, while it is nearer. */
  onFit?: () => void
  /** Peek, undo and menu. */
  buttons: ComponentChildren
  /** How long the page still takes. */
  progress?: ComponentChildren
  tray: ComponentChildren
  /** The page. */
  children: ComponentChildren
}

export const PaintLayout = (props: PaintLayoutProps) => {
  const { isWaiting, onBack, exit, onFit, buttons, progress, tray, children } = props
  return (
    <div class={styles.layout}>
      <div class={styles.exit}>
        {isWaiting ? (
          <RoundButton name={translate('a11y.close')} class={styles.onPage} onClick={onBack}>
            <CloseIcon />
          </RoundButton>
        ) : (
          exit
        )}
      </div>
      {onFit && (
        <button type="button" class={styles.fit} aria-label={translate('st.color.fit')} onClick={onFit}>
          <FitIcon />
          <span>{translate('st.color.fit')}</span>
        </button>
      )}
      {progress && <div class={styles.progress}>{progress}</div>}
      <div class={classes(styles.buttons, isWaiting && styles.resting)}>{buttons}</div>
      <div class={styles.desk}>{children}</div>
      <div class={classes(styles.tray, isWaiting && styles.resting)}>{tray}</div>
    </div>
  )
}
