/*
 * Leads from consent through recording or attaching a file to listening and saving. useTake holds
 * the recording, the finished take and the error; this component adds consent, playback and the
 * saving state, and picks the controls from them: a take shows its own buttons, a running
 * recording shows stop, otherwise start and attach are offered. While recording, a ticker redraws
 * the component so that the passage and the ring advance. It appears as a page of its own or as a
 * dialog, depending on onClose.
 */
import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import awayPicture from '../../../../assets/stories/case-away.webp'
import largeAwayPicture from '../../../../assets/stories/far-away.webp'
import { clockText } from '../../../core/platform/duration'
import { voiceEvent } from '../../../core/reports/usage'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusWithin } from '../../../kit/focus'
import { BackIcon, PauseIcon, PlayIcon } from '../../../kit/icons'
import { useInertBehind } from '../../../kit/inert'
import { useLatest } from '../../../kit/latest'
import { useTicker } from '../../../kit/ticker'
import { storyErrorText } from '../content/errorText'
import { Prompt } from './Prompt'
import { usePlayback } from './playback'
import styles from './Recorder.module.css'
import { AttachButton, Consent, StartButton, StopButton } from './RecorderControls'
import { type EarlierTake, type Take, type Taken, useTake } from './take'

/** In this time the passage is read to its end. */
const WHOLE_MS = 30_000
/**
 * How often the progress is redrawn while recording: 150 steps over the whole passage.
 */
const CLOCK_MS = 200

type RecorderProps = {
  /** Whose voice it is. */
  name: string
  /** Absent, the recorder is a page of its own, with no way back. */
  onClose?: () => void
  /** Gets the passage that was read as well; null for an attached file. */
  onSave: (take: Take, text: string | null) => Promise<unknown>
  /** Finds a take that was made here before, and couldn't be saved. */
  findEarlier?: () => Promise<EarlierTake | undefined>
  /** The take is to be made again. */
  onDrop?: () => unknown
  /**
   * The intro stands above the passage; consent and privacy replace the stock wording where the
   * recorder is opened for another purpose.
   */
  intro?: ComponentChildren
  consent?: string
  privacy?: string
}

/** Takes a sample of somebody's voice; whoever opens it sends the sample, and then closes it. */
export function Recorder({ name, onClose, onSave, intro, consent, privacy, ...props }: RecorderProps) {
  // The earlier take that findEarlier may find is handed to the hook, so it can turn up as taken
  // without a recording in this session.
  const { start, attach, drop, refuse, isStarting, recording, taken, error } = useTake(props.findEarlier)
  const playback = usePlayback()
  const [isAgreed, setAgreed] = useState(false)
  const [isSaving, setSaving] = useState(false)
  // Counted once per opening, not per redraw.
  useEffect(() => voiceEvent('open'), [])
  // Gets false when nothing is being recorded, so the ticker rests. Without it the time-based
  // values below would stand still.
  useTicker(recording && CLOCK_MS)

  const text = translate('st.rec.text')
  // The share of the passage that should have been read: 12 s after the start it is 0.4, and from
  // 30 s on it stays 1 however long the recording runs.
  const read = recording ? Math.min(1, (Date.now() - recording.startedAt) / WHOLE_MS) : 0
  const isFile = taken?.fileName !== undefined
  // Attaching needs the consent just as recording does, and neither can begin while the microphone
  // is still being asked for.
  const isOff = !isAgreed || isStarting

  const record = () => {
    // An old take still playing would otherwise be picked up by the microphone.
    playback.stop()
    void start()
  }
  // The url serves playback here and is left out of what onSave receives.
  const save = async ({ url: _, ...take }: Taken) => {
    playback.stop()
    setSaving(true)
    try {
      // An attached file was not read from the passage, so its text is unknown and null is passed.
      await onSave(take, take.fileName === undefined ? text : null)
    } catch (failure) {
      // Only a failure ends the saving state. After a success the buttons stay disabled until the
      // opener closes the recorder, so the same take can't be sent twice.
      refuse(storyErrorText(failure))
      setSaving(false)
    }
  }

  const body = (
    <>
      {intro && <div class={styles.intro}>{intro}</div>}
      <div class={classes(styles.body, isFile && styles.single)}>
        {!isFile && <Prompt text={text} said={taken ? 1 : read} />}
        <div class={styles.controls}>
          {taken ? (
            <TakeControls
              taken={taken}
              isSaving={isSaving}
              isPlaying={playback.playing !== undefined}
              onListen={() => (playback.playing ? playback.stop() : playback.play(taken.url))}
              onSave={() => save(taken)}
              onAgain={() => {
                props.onDrop?.()
                // A file gives way to the start and attach buttons, so another can be chosen; a
                // recorded take is replaced by recording again at once.
                if (isFile) drop()
                else record()
              }}
            />
          ) : (
            <>
              <Consent isOn={isAgreed} isOff={recording !== undefined} onChange={setAgreed}>
                {consent ?? translate('st.rec.consent')}
              </Consent>
              {recording ? (
                <StopButton read={read} since={recording.startedAt} onStop={recording.stop} />
              ) : (
                <>
                  <StartButton isOff={isOff} onStart={record} />
                  <AttachButton isOff={isOff} onFile={attach} />
                </>
              )}
            </>
          )}
          {error && !isSaving && (
            <p class={classes(controls.note, controls.error)} role="alert">
              {error}
            </p>
          )}
          <p class={styles.privacy}>{privacy ?? translate('st.rec.privacy')}</p>
        </div>
      </div>
    </>
  )

  const title = translate('st.rec.title', { name })
  // With no way back there is nothing underneath to cover, so a plain page is enough and the
  // dialog's focus and key handling is left out.
  if (!onClose) {
    return (
      <main class={styles.screen}>
        <Head title={title} />
        {body}
      </main>
    )
  }
  return (
    <Dialog title={title} isHeld={isSaving || recording !== undefined} onClose={onClose}>
      {body}
    </Dialog>
  )
}

type TakeControlsProps = {
  /**
   * Its fileName decides the variant: a file shows its name and a note, a recording shows its
   * length, with milliseconds turned into seconds for the clock text.
   */
  taken: Taken
  isSaving: boolean
  isPlaying: boolean
  onListen: () => void
  onSave: () => void
  onAgain: () => void
}

function TakeControls({ taken, isSaving, isPlaying, onListen, onSave, onAgain }: TakeControlsProps) {
  const isFile = taken.fileName !== undefined
  return (
    <>
      {isFile ? (
        <p class={styles.file}>
          <b>{taken.fileName}</b>
          {translate('st.rec.fileNote')}
        </p>
      ) : (
        <p class={styles.length}>{clockText(taken.ms / 1000)}</p>
      )}
      <button type="button" class={controls.second} onClick={onListen}>
        {isPlaying ? <PauseIcon /> : <PlayIcon />}
        {translate('st.rec.listen')}
      </button>
      <button type="button" class={controls.main} disabled={isSaving} onClick={onSave}>
        {translate(isSaving ? 'act.saving' : 'act.save')}
      </button>
      <button type="button" class={controls.quiet} disabled={isSaving} onClick={onAgain}>
        {translate(isFile ? 'st.rec.otherFile' : 'st.rec.again')}
      </button>
    </>
  )
}

/**
 * The picture is decoration, hence the empty alt. Children go between picture and title, which is
 * where the dialog puts its back button.
 */
const Head = ({ title, children }: { title: string; children?: ComponentChildren }) => (
  <header class={styles.head}>
    <img
      class={styles.picture}
      src={awayPicture}
      srcset={`${awayPicture} 512w, ${largeAwayPicture} 1440w`}
      sizes="100vw"
      alt=""
    />
    {children}
    <h1>{title}</h1>
  </header>
)

/**
 * isHeld keeps Escape from closing the dialog during a recording or a save; the back button calls
 * onClose regardless.
 */
type DialogProps = { title: string; isHeld: boolean; onClose: () => void; children: ComponentChildren }

/** Lies over whatever opened it. */
function Dialog({ title, isHeld, onClose, children }: DialogProps) {
  const screen = useRef<HTMLDivElement>(null)
  useInertBehind(screen)
  useFocusWithin(screen)
  // The key listener is added once, on mount; through this ref it still sees the current isHeld
  // and onClose.
  const latest = useLatest({ isHeld, onClose })
  useEffect(() => {
    const typed = (event: KeyboardEvent) => {
      // A key that something else has already handled is left alone.
      if (event.key !== 'Escape' || event.defaultPrevented) return
      // The sheet below would take it for its own.
      event.preventDefault()
      if (!latest.current.isHeld) latest.current.onClose()
    }
    // Listening in the capture phase gets the key before handlers further down the page. The
    // removal must pass the same flag, or the listener would stay.
    addEventListener('keydown', typed, true)
    return () => removeEventListener('keydown', typed, true)
  }, [])
  return (
    <div ref={screen} class={styles.screen} role="dialog" aria-modal="true" aria-label={title} tabIndex={-1}>
      <Head title={title}>
        <button
          type="button"
          class={classes(controls.glass, styles.back)}
          aria-label={translate('a11y.back')}
          onClick={onClose}
        >
          <BackIcon />
        </button>
      </Head>
      {children}
    </div>
  )
}
