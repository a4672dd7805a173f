/*
 * Takes a sound from the microphone or a file to a named, saved loop. `useOwnSound` holds the
 * state, and the sheet draws one of three views from it: the result once there is a made sound,
 * the clock while recording, and otherwise the two sources. The result view keeps the name and the
 * offer to itself until saving hands them up. Saving may outlast the sheet, so a failure is
 * handled differently depending on whether the sheet still shows.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { clockText } from '../../../core/platform/duration'
import { useShowing } from '../../../core/platform/showing'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { AttachIcon, MicIcon, PauseIcon, PlayIcon, StopIcon } from '../../../kit/icons'
import { Sheet } from '../../../kit/Sheet'
import { Spinner } from '../../../kit/Spinner'
import { Toggle } from '../../../kit/Toggle'
import { useTicker } from '../../../kit/ticker'
import { OWN_SOUND_LIMITS } from './ids'
import styles from './OwnSoundSheet.module.css'
import { addOwnSound, canShareOwnSounds, keepSoundHere } from './ownSounds'
import { type MadeSound, useOwnSound } from './useOwnSound'

/**
 * Four times a second, so that the shown second is never far behind the real one.
 */
const CLOCK_MS = 250
/**
 * In percent of the row's height: a quiet bar of 0.05 would be 5% and is raised to 12%, while one
 * of 0.6 stays at 60%.
 */
const LOWEST_BAR = 12

type OwnSoundSheetProps = {
  onClose: () => void
  onSaved?: () => void
  /** The sheet was closed over the saving, and neither the service nor this device could keep the sound. */
  onLost?: () => void
  /** What a sound that somebody was asked for is called at first, and what is said about it. */
  preset?: { name: string; lead: string }
}

/** Records the sound that calms the child, or takes a file with it, and makes a loop of it. */
export function OwnSoundSheet({ onClose, onSaved, onLost, preset }: OwnSoundSheetProps) {
  const sound = useOwnSound()
  // Asked after the failed upload, when the sheet may be long gone: `aborted` then tells whether
  // there is still somebody to show an error to.
  const showing = useShowing()
  const { recording, made, error, isBusy } = sound
  // The clock below is worked out from `Date.now()` during rendering, so it stands still unless
  // something renders again. The interval is given only while there is a recording; otherwise the
  // ticker gets a falsy value.
  useTicker(recording && CLOCK_MS)

  return (
    <Sheet title={translate('snd.own.title')} onClose={onClose} dirty={made !== undefined}>
      {made ? (
        <Result
          made={made}
          name={preset?.name ?? translate('snd.own.defaultName')}
          isBusy={isBusy}
          error={error}
          onAgain={sound.drop}
          onSave={async (name, isOffered) => {
            // Released again only by the failure that can be retried. After a success it stays
            // held, as the sheet closes anyway.
            sound.hold(true)
            try {
              await addOwnSound(name, made.wav, made.ms, isOffered)
            } catch {
              // With the sheet still open the failure ends here: returning skips `onSaved` and
              // `onClose`, so the parent stays with the sound and reads the message.
              if (!showing.aborted) return sound.hold(false, translate('snd.shelf.noNet'))
              // Nobody is here to try again: it stands among the family's own, and can be suggested from there.
              return keepSoundHere(name, made.wav, made.ms).catch(() => onLost?.())
            }
            // Reached only when the upload has worked, since both ways out of the catch return. A
            // sound that was merely kept on the device therefore doesn't count as saved here.
            onSaved?.()
            onClose()
          }}
        />
      ) : recording ? (
        <div class={styles.recording}>
          <button
            type="button"
            class={styles.stop}
            aria-label={translate('snd.own.stop')}
            onClick={recording.stop}
          >
            <StopIcon />
          </button>
          <p class={styles.clock}>
            {clockText((Date.now() - recording.startedAt) / 1000)} /{' '}
            {clockText(OWN_SOUND_LIMITS.maxMs / 1000)}
          </p>
          <p class={controls.note}>{translate('snd.own.recHint')}</p>
        </div>
      ) : (
        <div class={styles.body}>
          <p class={styles.lead}>{preset?.lead ?? translate('snd.own.lead')}</p>
          <Sources isOff={isBusy} onRecord={sound.record} onFile={sound.make} />
          {isBusy && (
            <p class={styles.busy} role="status">
              <Spinner />
              {translate('snd.own.making')}
            </p>
          )}
          <Problem text={error} />
          <p class={controls.note}>{translate('snd.own.solo')}</p>
        </div>
      )}
    </Sheet>
  )
}

/**
 * Draws nothing for a missing or empty text, so callers can pass their error along unchecked.
 */
const Problem = ({ text }: { text?: string }) =>
  text ? (
    <p class={classes(controls.note, controls.error)} role="alert">
      {text}
    </p>
  ) : null

type SourcesProps = { isOff?: boolean; onRecord: () => void; onFile: (file: File) => void }

function Sources({ isOff, onRecord, onFile }: SourcesProps) {
  // Lets the visible button open the hidden file input, which does the choosing.
  const picker = useRef<HTMLInputElement>(null)
  return (
    <>
      <button type="button" class={controls.main} disabled={isOff} onClick={onRecord}>
        <MicIcon />
        {translate('snd.own.record')}
      </button>
      <button type="button" class={controls.second} disabled={isOff} onClick={() => picker.current?.click()}>
        <AttachIcon />
        {translate('snd.own.file')}
      </button>
      <input
        ref={picker}
        type="file"
        hidden
        accept="audio/*"
        onChange={({ currentTarget }) => {
          // Read before the value is cleared, because clearing empties the selection too. Where
          // nothing was chosen `file` is undefined, and `onFile` isn't called.
          const [file] = currentTarget.files ?? []
          // The same file can then be chosen again.
          currentTarget.value = ''
          if (file) onFile(file)
        }}
      />
    </>
  )
}

type ResultProps = {
  made: MadeSound
  /** The one it has at first. */
  name: string
  isBusy?: boolean
  error?: string
  onAgain: () => void
  /**
   * Gets a name that is trimmed and never blank unless the default is, and an offer that is true
   * only where sharing is possible.
   */
  onSave: (name: string, isOffered: boolean) => void
}

/**
 * `first` gathers what is left of the props, which is the name, so that `name` is free for the
 * edited one. It only seeds the state: a later change of the prop doesn't overwrite what was
 * typed.
 */
function Result({ made, isBusy, error, onAgain, onSave, ...first }: ResultProps) {
  const [name, setName] = useState(first.name)
  const [isOffered, setOffered] = useState(false)
  const preview = usePreview(made.url)
  const canShare = canShareOwnSounds()
  return (
    <div class={styles.body}>
      <div class={styles.preview}>
        <button
          type="button"
          class={styles.play}
          aria-label={translate(preview.isPlaying ? 'snd.pause' : 'snd.own.listen')}
          onClick={preview.toggle}
        >
          {preview.isPlaying ? <PauseIcon /> : <PlayIcon />}
        </button>
        <span class={styles.bars} aria-hidden="true">
          {made.bars.map((height, index) => (
            <i key={String(index)} style={{ height: `${Math.max(LOWEST_BAR, height * 100)}%` }} />
          ))}
        </span>
        <span class={styles.length}>{clockText(made.ms / 1000)}</span>
      </div>
      <label class={styles.name}>
        <span class={controls.label}>{translate('snd.own.name')}</span>
        <input
          class={controls.field}
          value={name}
          maxLength={OWN_SOUND_LIMITS.name}
          autocomplete="off"
          onInput={({ currentTarget }) => setName(currentTarget.value)}
        />
      </label>
      {canShare && (
        <div>
          <Toggle on={isOffered} label={translate('snd.own.offer')} onChange={setOffered} />
          <p class={controls.note}>{translate('snd.own.offerNote')}</p>
        </div>
      )}
      <Problem text={error} />
      <div class={controls.two}>
        <button type="button" class={controls.second} disabled={isBusy} onClick={onAgain}>
          {translate('snd.own.again')}
        </button>
        <button
          type="button"
          class={controls.main}
          disabled={isBusy}
          onClick={() => {
            // The loop would otherwise go on sounding during the upload.
            preview.pause()
            // A name of blanks alone becomes the default one. The toggle is checked against
            // `canShare` once more, since its state could outlive the toggle itself if sharing
            // stops being possible.
            onSave(name.trim() || translate('snd.own.defaultName'), isOffered && canShare)
          }}
        >
          {isBusy && <Spinner />}
          {translate('snd.own.save')}
        </button>
      </div>
    </div>
  )
}

/** Plays the loop as it will be heard at night. */
function usePreview(url: string) {
  const [isPlaying, setPlaying] = useState(false)
  const sound = useRef<HTMLAudioElement>(undefined)
  // Changes the element and the state together; the button follows the state, not the element.
  const pause = () => {
    sound.current?.pause()
    setPlaying(false)
  }
  // Each address gets an audio element of its own. The cleanup pauses the old one when the address
  // changes or the view goes, because an element outside the page keeps looping even when no
  // component refers to it.
  useEffect(() => {
    const audio = new Audio(url)
    audio.loop = true
    sound.current = audio
    return () => audio.pause()
  }, [url])
  return {
    isPlaying,
    pause,
    toggle() {
      if (isPlaying) return pause()
      setPlaying(true)
      // `play` rejects when the browser refuses to start or a pause comes in between. The button
      // already shows playing by then, and `pause` sets it back.
      sound.current?.play().catch(pause)
    },
  }
}
