import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { CheckIcon, CloseIcon } from '../../../../kit/icons'
import { RoundButton } from '../../../../kit/RoundButton'
import type { BookProps } from './props'
import styles from './SlowBanner.module.css'

/** Offers still pictures while the network is slow. */
export function SlowBanner({ slowBanner, onSlowSwitch, onSlowDismiss }: BookProps) {
  if (slowBanner === 'switched') {
    return (
      <div class={classes(styles.banner, styles.short)} role="status">
        <CheckIcon class={styles.check} />
        <span class={styles.words}>{translate('st.book.slowSwitched')}</span>
        <RoundButton name={translate('a11y.close')} onClick={onSlowDismiss}>
          <CloseIcon />
        </RoundButton>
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
      <RoundButton name={translate('st.book.slowDismiss')} onClick={onSlowDismiss}>
        <CloseIcon />
      </RoundButton>
      {onSlowSwitch && (
        <button type="button" class={classes(controls.second, styles.switch)} onClick={() => onSlowSwitch()}>
          {translate('st.book.slowAction')}
        </button>
      )}
    </div>
  )
}
