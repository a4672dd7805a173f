/*
 * Decides whether to offer notifications and keeps the answer in storage. The owner calls consider
 * after a sending, shows the question while isAsking is true, and passes the press to answer.
 */
import { useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { safeHas, safeSet } from '../../../core/platform/storage'
import { pushPermission, pushSupported, requestPushPermission } from '../../../core/session/push'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { CloseIcon } from '../../../kit/icons'
import styles from './PushAsk.module.css'

/**
 * Its presence alone counts, not its value.
 */
const ASKED = 'nuvika.chat.pushAsked'

/** Whether the phone may tell of an answer is asked once, after the first message, when the system would ask, too. */
export function usePushAsk(isWanted: boolean) {
  const [isAsking, setAsking] = useState(false)
  return {
    isAsking,
    async consider() {
      // Checked from cheap to costly: the permission is read only if the question could still be
      // shown.
      if (!isWanted || !pushSupported() || safeHas(ASKED)) return
      // A permission that can't be read counts as denied, so nothing is asked.
      const permission = (await quietly(pushPermission)) ?? 'denied'
      setAsking(permission.startsWith('prompt'))
    },
    answer(isYes: boolean) {
      setAsking(false)
      // Stored for yes and no alike, but only on an answer: a question left open may come again.
      safeSet(ASKED, '1')
      if (isYes) void quietly(requestPushPermission)
    },
  }
}

export const PushAsk = ({ onAnswer }: { onAnswer: (isYes: boolean) => void }) => (
  <div class={styles.ask}>
    <p>{translate('chat.pushAsk')}</p>
    <button type="button" class={controls.chip} onClick={() => onAnswer(true)}>
      {translate('chat.pushYes')}
    </button>
    <button
      type="button"
      class={controls.bare}
      aria-label={translate('chat.pushNo')}
      onClick={() => onAnswer(false)}
    >
      <CloseIcon />
    </button>
  </div>
)
