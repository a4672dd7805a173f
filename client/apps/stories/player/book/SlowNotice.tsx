/** Offers still pictures while the network is slow, without covering a word or a button. */

import { translate } from '../../../../core/text/catalogue'
import controls from '../../../../kit/controls.module.css'
import { CheckIcon, CloseIcon } from '../../../../kit/icons'
import { SnailIcon } from '../../../../kit/moreIcons'
import styles from './SlowNotice.module.css'
import type { SlowNoticeProps } from './slowLine'

/** On the cover, where the words make room for it. */
export function SlowCard({ slowBanner, onSlowSwitch, onSlowDismiss }: SlowNoticeProps) {
  if (!slowBanner) return null
  if (slowBanner === 'switched') {
    return (
      <div class={styles.card} role="status">
        <span class={styles.offer}>
          <CheckIcon class={styles.check} />
          <span>{translate('st.book.slowSwitched')}</span>
        </span>
        <CloseButton label={translate('a11y.close')} onClose={onSlowDismiss} />
      </div>
    )
  }
  const words = (
    <>
      <SnailIcon />
      <span>
        <small>{translate('st.book.slowTitle')}</small>
        <b>{translate('st.book.slowAction')}</b>
        <span class={controls.unseen}>{translate('st.book.slowBody')}</span>
      </span>
    </>
  )
  return (
    <div class={styles.card} role="status">
      {onSlowSwitch && (
        <button type="button" class={styles.offer} onClick={() => onSlowSwitch()}>
          {words}
        </button>
      )}
      <CloseButton label={translate('st.book.slowDismiss')} onClose={onSlowDismiss} />
    </div>
  )
}

/** Over the text it is one line, which stands where the pages are pulled. */
export function SlowLine({ slowBanner, onSlowSwitch, onSlowDismiss }: SlowNoticeProps) {
  const isSwitched = slowBanner === 'switched'
  return (
    <div class={styles.line} role="status">
      {isSwitched ? <CheckIcon class={styles.check} /> : <SnailIcon />}
      <span>{translate(isSwitched ? 'st.book.slowSwitched' : 'st.book.slowTitle')}</span>
      {!isSwitched && onSlowSwitch && (
        <button
          type="button"
          class={styles.calmly}
          aria-label={translate('st.book.slowAction')}
          onClick={() => onSlowSwitch()}
        >
          {translate('st.set.view.still')}
        </button>
      )}
      <CloseButton
        label={translate(isSwitched ? 'a11y.close' : 'st.book.slowDismiss')}
        onClose={onSlowDismiss}
      />
    </div>
  )
}

const CloseButton = ({ label, onClose }: { label: string; onClose?: () => void }) => (
  <button type="button" class={styles.close} aria-label={label} onClick={() => onClose?.()}>
    <CloseIcon />
  </button>
)
