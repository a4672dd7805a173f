/*
 * Shows a single chip until it is tapped, then a card that explains the step and asks for a
 * confirmation. Confirming runs recoverDiary with the message id and calls onReturned once that
 * has succeeded. A failure stays in the card as an alert, and the buttons work again for another
 * try.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { recoverDiary } from '../../../../core/session/recoverDiary'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { useFocusKept } from '../../../../kit/focus'
import { UndoIcon } from '../../../../kit/moreIcons'
import { Spinner } from '../../../../kit/Spinner'
import styles from './RecoveryCard.module.css'

type RecoveryCardProps = {
  messageId: string
  /** The earlier diary is open now. */
  onReturned: () => void
}

/** Offers the way back to an earlier diary, and says first what becomes of this one. */
export function RecoveryCard({ messageId, onReturned }: RecoveryCardProps) {
  const card = useRef<HTMLDivElement>(null)
  const [isOpen, setOpen] = useState(false)
  const [isRunning, setRunning] = useState(false)
  const [error, setError] = useState('')
  // A ref changes at once, while isRunning keeps its old value until the next render, so only the
  // ref can stop a second tap.
  const isReturning = useRef(false)
  useFocusKept(isRunning)
  // Opening draws the larger card, and an error adds a line under its buttons; either may reach
  // past the edge of the view.
  useEffect(() => {
    if (isOpen) card.current?.scrollIntoView({ block: 'nearest' })
  }, [isOpen, error])

  async function goBack() {
    // A second tap can come before the button is drawn anew.
    if (isReturning.current) return
    isReturning.current = true
    setRunning(true)
    setError('')
    try {
      await recoverDiary(messageId)
      onReturned()
    } catch (failure) {
      // Anything thrown that is no Error has no message to show, so it gets the general text.
      setError(failure instanceof Error ? failure.message : translate('err.server'))
    } finally {
      isReturning.current = false
      setRunning(false)
    }
  }

  if (!isOpen) {
    return (
      <button type="button" class={controls.chip} onClick={() => setOpen(true)}>
        <UndoIcon />
        {translate('chat.recovery')}
      </button>
    )
  }
  return (
    <div ref={card} class={styles.card} onPointerDown={(event) => event.stopPropagation()}>
      <h3>{translate('chat.recovery')}</h3>
      <p class={controls.note}>{translate('chat.recoveryHint')}</p>
      <button
        type="button"
        class={controls.second}
        disabled={isRunning}
        aria-busy={isRunning}
        onClick={goBack}
      >
        {isRunning && <Spinner />}
        {translate('merge.go')}
      </button>
      <button
        type="button"
        class={controls.quiet}
        disabled={isRunning}
        onClick={() => {
          // Cancelling forgets the error too, or the card would open with an old failure.
          setOpen(false)
          setError('')
        }}
      >
        {translate('act.cancel')}
      </button>
      {error && (
        <p class={classes(controls.note, controls.error)} role="alert">
          {error}
        </p>
      )}
    </div>
  )
}
