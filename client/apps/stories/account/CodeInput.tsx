import { useEffect, useRef } from 'preact/hooks'
import { classes } from '../../../kit/classes'
import styles from './CodeInput.module.css'
import { normalizeCode } from './codes'

type CodeInputProps = {
  value: string
  onChange: (code: string) => void
  /** All characters are there; not told again for the same code. */
  onComplete: (code: string) => void
  label: string
  length?: number
  busy?: boolean
  autoFocus?: boolean
}

/**
 * A code, each character in a place of its own. One real field lies over the places: the phone fills it in, a screen
 * reader reads it, and every keyboard can write in it.
 */
export function CodeInput({ length = 6, busy = false, autoFocus = false, ...props }: CodeInputProps) {
  const { value, onChange, onComplete, label } = props
  const field = useRef<HTMLInputElement>(null)
  /** What a keyboard that puts characters together is still working on: changed under its hands, it would be lost. */
  const draft = useRef<string | undefined>(undefined)
  useEffect(() => {
    if (autoFocus) field.current?.focus({ preventScroll: true })
  }, [])

  const isInHand = draft.current !== undefined && normalizeCode(draft.current, length) === value
  /** Two events can follow each other before anything is drawn anew. */
  const known = useRef(value)
  known.current = value

  function take(text: string) {
    const whole = normalizeCode(text)
    const code = whole.slice(0, length)
    const isNew = code !== known.current
    known.current = code
    onChange(code)
    if (isNew && whole.length === length) onComplete(code)
    if (field.current && draft.current === undefined) field.current.value = code
  }

  return (
    <div class={classes(styles.code, busy && styles.busy)} dir="ltr">
      {Array.from({ length }, (_, at) => (
        <i
          key={at}
          aria-hidden="true"
          class={classes(styles.place, at === Math.min(value.length, length - 1) && styles.current)}
        >
          {value[at]}
        </i>
      ))}
      <input
        ref={field}
        class={styles.field}
        type="text"
        value={(isInHand && draft.current) || value}
        aria-label={label}
        autocomplete="one-time-code"
        inputMode="text"
        autocapitalize="characters"
        autocorrect="off"
        spellcheck={false}
        enterKeyHint="go"
        readOnly={busy}
        onInput={({ currentTarget, isComposing }) => {
          draft.current = isComposing ? currentTarget.value : undefined
          take(currentTarget.value)
        }}
        onCompositionEnd={({ currentTarget }) => {
          draft.current = undefined
          take(currentTarget.value)
        }}
        onPaste={(event) => {
          if (busy) return
          event.preventDefault()
          draft.current = undefined
          take(event.clipboardData?.getData('text') ?? '')
        }}
        // A finger points at a place, not at a gap between letters that nobody sees.
        onClick={({ currentTarget }) => currentTarget.setSelectionRange(length, length)}
      />
    </div>
  )
}
