/*
 * Renders an alert for a failed load, with a retry button that hands straight to `onRetry` and a
 * way back if there is one.
 */
import { translate } from '../core/text/catalogue'
import controls from './controls.module.css'
import styles from './NoConnection.module.css'

/** Stands in for a screen that the browser would first have to fetch. */
export function NoConnection({ onRetry }: { onRetry: () => void }) {
  // An entry without a state or depth counts as 0 and gets no back button.
  const isOnTop = Number(history.state?.depth ?? 0) > 0
  return (
    <div class={styles.note} role="alert">
      <p>{translate('err.network')}</p>
      <button type="button" class={controls.main} onClick={onRetry}>
        {translate('err.again')}
      </button>
      {isOnTop && (
        <button type="button" class={controls.quiet} onClick={() => history.back()}>
          {translate('a11y.back')}
        </button>
      )}
    </div>
  )
}
