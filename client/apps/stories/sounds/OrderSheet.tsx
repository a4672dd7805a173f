/*
 * Sends a typed wish to `orderSound` and puts a confirmation in place of the form once that has
 * worked. One state value goes from writing through sending to sent or failed, and decides what is
 * drawn. After a failure the form and its text stay, so pressing the button again is the next
 * attempt.
 */
import { useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon } from '../../../kit/icons'
import { Sheet } from '../../../kit/Sheet'
import { Spinner } from '../../../kit/Spinner'
import styles from './OrderSheet.module.css'
import { orderSound } from './ownSounds'

const LONGEST_TEXT = 1_500
const SHORTEST_TEXT = 5

type OrderSheetProps = {
  onClose: () => void
  /** Sees to it that the family can be answered. */
  account?: () => Promise<unknown>
}

/** Asks the support for a sound that isn't on the shelf. */
export function OrderSheet({ onClose, account }: OrderSheetProps) {
  const [text, setText] = useState('')
  const [state, setState] = useState<'writing' | 'sending' | 'failed' | 'sent'>('writing')
  // Trimmed for the checks only: three letters between blanks count as 3, below the 5 that the
  // button asks for, and blanks alone don't make the sheet dirty. `send` passes on the text as
  // typed.
  const wish = text.trim()
  const chat = translate('bug.title')

  async function send() {
    // Disables the button while the order is under way, so that a second press can't order twice,
    // and takes away the error of the attempt before.
    setState('sending')
    try {
      // Has to succeed before anything is ordered: a rejection here skips the order and ends in
      // the failed state.
      await account?.()
      await orderSound(text)
      setState('sent')
    } catch {
      setState('failed')
    }
  }

  return (
    <Sheet title={translate('snd.order.title')} onClose={onClose} dirty={state !== 'sent' && wish !== ''}>
      {state === 'sent' ? (
        <div class={styles.sent} role="status">
          <span class={styles.mark}>
            <CheckIcon />
          </span>
          <b class={controls.title}>{translate('snd.order.sent')}</b>
          <p class={controls.note}>{translate('snd.order.sentNote', { chat })}</p>
        </div>
      ) : (
        <div class={styles.form}>
          <p>{translate('snd.order.lead')}</p>
          <textarea
            class={controls.field}
            rows={5}
            value={text}
            maxLength={LONGEST_TEXT}
            placeholder={translate('snd.order.placeholder')}
            aria-label={translate('snd.order.title')}
            onInput={({ currentTarget }) => setText(currentTarget.value)}
          />
          {state === 'failed' && (
            <p class={classes(controls.note, controls.error)} role="alert">
              {translate('snd.shelf.noNet')}
            </p>
          )}
          <button
            type="button"
            class={controls.main}
            disabled={state === 'sending' || wish.length < SHORTEST_TEXT}
            onClick={send}
          >
            {state === 'sending' && <Spinner />}
            {translate('snd.order.send')}
          </button>
          <p class={controls.note}>{translate('snd.order.where', { chat })}</p>
        </div>
      )}
    </Sheet>
  )
}
