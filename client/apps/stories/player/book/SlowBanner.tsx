import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { CheckIcon, CloseIcon } from '../../../../kit/icons'
import type { BookInputs } from './inputs'
import styles from './SlowBanner.module.css'

/** Offers still pictures while the network is slow. */
export function SlowBanner({ slowBanner, onSlowSwitch, onSlowDismiss }: BookInputs) {
  if (slowBanner === 'switched') {
    return (
      <div class={classes(styles.banner, styles.short)} role="status">
        <CheckIcon class={styles.check} />
        <span class={styles.words}>{translate('st.book.slowSwitched')}</span>
        <Close label={translate('a11y.close')} onClick={onSlowDismiss} />
      </div>
    )
  }
  if (slowBanner !== 'prompt') return null
  return (
    <div class={styles.banner} role="status">
      <span class={styles.words}>
        <b class={controls.title}>{translate('st.book.slowTitle')}</b>
        {translate('st.book.slowBody')}
      </span>
      <Close label={translate('st.book.slowDismiss')} onClick={onSlowDismiss} />
      {onSlowSwitch && (
        <button type="button" class={classes(controls.second, styles.switch)} onClick={() => onSlowSwitch()}>
          {translate('st.book.slowAction')}
        </button>
      )}
    </div>
  )
}

function Close({ label, onClick }: { label: string; onClick?: () => void }) {
  return (
    <button type="button" class={classes(controls.round, controls.deep)} aria-label={label} onClick={onClick}>
      <CloseIcon />
    </button>
  )
}
