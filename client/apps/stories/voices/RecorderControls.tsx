/*
 * Draws the controls of the recorder before a take exists: consent, start, stop and attach. They
 * keep no state of their own; what is on, off or read comes in as props, and each tap goes back
 * through a callback. The stop button also works out from the clock whether the recording is long
 * enough, so it relies on being redrawn while recording.
 */
import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { AttachIcon, CheckIcon, MicIcon, StopIcon } from '../../../kit/icons'
import { SHORTEST_TAKE_MS } from './microphone'
import styles from './Recorder.module.css'

/** Some phones know only the endings of a chat's voice messages. */
const SOUND_FILES = 'audio/*,.ogg,.oga,.opus,.m4a,.mp3,.wav,.aac,.amr,.webm'

type ConsentProps = {
  isOn: boolean
  isOff: boolean
  onChange: (isOn: boolean) => void
  children: ComponentChildren
}

/**
 * The real checkbox keeps keyboard and screen reader support, while the span beside it draws the
 * box. The tick follows isOn, so it appears once the owner has accepted the change.
 */
export const Consent = ({ isOn, isOff, onChange, children }: ConsentProps) => (
  <label class={styles.consent}>
    <input
      type="checkbox"
      class={controls.unseen}
      checked={isOn}
      disabled={isOff}
      onChange={({ currentTarget }) => onChange(currentTarget.checked)}
    />
    <span class={styles.box}>{isOn && <CheckIcon />}</span>
    {children}
  </label>
)

export const StartButton = ({ isOff, onStart }: { isOff?: boolean; onStart: () => void }) => (
  <button
    type="button"
    class={styles.record}
    aria-label={translate('st.rec.start')}
    disabled={isOff}
    onClick={onStart}
  >
    <MicIcon />
  </button>
)

type StopButtonProps = {
  /** The share of the passage that is read by now. */
  read: number
  /**
   * When the recording began, in milliseconds on the clock of Date.now().
   */
  since: number
  onStop: () => void
}

/** The ring closes while the passage is read; green, it is enough. */
export function StopButton({ read, since, onStop }: StopButtonProps) {
  const isEnough = Date.now() - since >= SHORTEST_TAKE_MS
  // The full passage outranks "enough". The ring follows the same share: its path length is set to
  // 1, so a read of 0.25 gives an offset of 0.75 and a quarter of the circle is drawn.
  const hint = read === 1 ? 'st.rec.full' : isEnough ? 'st.rec.enough' : 'st.rec.pace'
  return (
    <>
      <button
        type="button"
        class={classes(styles.record, isEnough && styles.enough)}
        aria-label={translate('st.rec.stop')}
        onClick={onStop}
      >
        <svg class={styles.ring} viewBox="0 0 96 96" aria-hidden="true">
          <circle cx="48" cy="48" r="44" />
          <circle cx="48" cy="48" r="44" pathLength="1" stroke-dasharray="1 1" stroke-dashoffset={1 - read} />
        </svg>
        <StopIcon />
      </button>
      <p class={classes(styles.hint, isEnough && styles.enough)} role="status">
        {translate(hint)}
      </p>
    </>
  )
}

/**
 * The browser's own file input is hidden, and the button opens it by a click from code.
 */
export function AttachButton({ isOff, onFile }: { isOff?: boolean; onFile: (file: File) => void }) {
  const picker = useRef<HTMLInputElement>(null)
  return (
    <>
      <button
        type="button"
        class={classes(controls.quiet, styles.attach)}
        disabled={isOff}
        onClick={() => picker.current?.click()}
      >
        <AttachIcon />
        {translate('st.rec.attach')}
      </button>
      <p class={controls.note}>{translate('st.rec.attachHint')}</p>
      <input
        ref={picker}
        type="file"
        hidden
        accept={SOUND_FILES}
        onChange={({ currentTarget }) => {
          // Taken out before the reset below, which empties the list. With no file chosen this is
          // undefined and nothing is reported.
          const [file] = currentTarget.files ?? []
          // The same file can then be chosen again.
          currentTarget.value = ''
          if (file) onFile(file)
        }}
      />
    </>
  )
}
