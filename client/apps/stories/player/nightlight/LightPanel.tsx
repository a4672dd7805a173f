/** The few things that a parent needs in the dark. */

import type { ComponentChildren, RefObject } from 'preact'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { PauseIcon, PlayIcon } from '../../../../kit/icons'
import { Spinner } from '../../../../kit/Spinner'
import { Toggle } from '../../../../kit/Toggle'
import { Choice } from '../../light/Choice'
import { BrightnessRow, ToneChoice } from '../../light/controls'
import { timeLeft } from '../../light/lasting'
import styles from '../../light/panel.module.css'
import type { StoryNightLightProps } from './props'
import type { NightLightSettings } from './settings'

/**
 * How far the outer two buttons of the transport jump. The −15 and +15 on them, and their spoken
 * labels, are written out separately and have to change together with this number.
 */
const JUMP_SECONDS = 15

/**
 * The panel keeps no state: what it shows comes in here, and what is pressed goes out through
 * callbacks. Narration and Transport are handed the same props whole, so a field added here
 * reaches them too.
 */
type LightPanelProps = StoryNightLightProps & {
  panel: RefObject<HTMLDivElement | null>
  /**
   * Goes to the story's title, whose tabIndex of -1 lets code focus it while the Tab key passes it
   * by.
   */
  heading: RefObject<HTMLHeadingElement | null>
  /** Where the voice is, or how long the light lasts. */
  time: string
  settings: NightLightSettings
  /**
   * Receives just the field that was changed, such as { tail: '30' }, so the owner has to merge it
   * into the other settings. The tail travels as text, not as a number.
   */
  onChoose: (changes: Partial<NightLightSettings>) => void
  /**
   * Kept apart from onChoose because autoNext arrives with the story's props and is not read from
   * the settings.
   */
  onAutoNext: (on: boolean) => void
  /** The countdown to the next story, while it runs. */
  nextStory: ComponentChildren
}

export function LightPanel(props: LightPanelProps) {
  // Without a value the switch for the next story shows as off.
  const { story, ended, time, settings, onChoose, autoNext = false, onAutoNext } = props
  // Once the story has ended, the countdown and the button to play again take the place of the
  // transport; the settings stay as they are. The visible label above the tail choice is hidden
  // from screen readers, since the choice carries the same words as its own label.
  return (
    <div ref={props.panel} class={styles.panel}>
      <div class={styles.settings}>
        <p class={styles.hint}>{translate('snd.lightTap')}</p>
        <div class={styles.now}>
          <h2
            ref={props.heading}
            class={classes(controls.title, styles.title)}
            lang={story.lang}
            dir="auto"
            tabIndex={-1}
          >
            {story.title}
          </h2>
          <span class={styles.time}>{time}</span>
        </div>
        <Narration {...props} />
        {ended ? (
          <>
            {props.nextStory}
            <button type="button" class={styles.wide} onClick={() => props.onRestart()}>
              {translate('st.play.again')}
            </button>
          </>
        ) : (
          <Transport {...props} />
        )}
        <Choice
          label={translate('st.light.mode')}
          value={settings.mode}
          items={[
            ['screen', translate('st.light.modeScreen')],
            ['heroes', translate('st.light.modeHeroes')],
            ['orb', translate('st.light.modeOrb')],
          ]}
          onChange={(mode) => onChoose({ mode })}
        />
        <ToneChoice tone={settings.tone} onChange={(tone) => onChoose({ tone })} />
        <div class={styles.switches}>
          <Toggle
            on={settings.pulse}
            label={translate('st.light.pulse')}
            onChange={(pulse) => onChoose({ pulse })}
          />
          <Toggle on={autoNext} label={translate('st.auto.title')} onChange={onAutoNext} />
        </div>
        <p class={classes(controls.label, styles.label)} aria-hidden="true">
          {translate('st.light.after')}
        </p>
        <Choice
          label={translate('st.light.after')}
          value={settings.tail}
          items={[
            ['0', translate('st.light.withEnd')],
            ['15', translate('st.min', { n: 15 })],
            ['30', translate('st.min', { n: 30 })],
          ]}
          onChange={(tail) => onChoose({ tail })}
        />
        <BrightnessRow brightness={settings.brightness} onChange={(brightness) => onChoose({ brightness })} />
      </div>
      <button type="button" class={classes(styles.wide, styles.off)} onClick={() => props.onClose()}>
        {translate('snd.lightOff')}
      </button>
    </div>
  )
}

/** What there is to say about the voice, and about the noise that follows it. */
function Narration({ status, note, noise, onRetry, onHush }: LightPanelProps) {
  // The noise is given as the moment it ends, in milliseconds. Null or undefined counts as 0,
  // which leaves a large negative rest and so no line. The rest is worked out while drawing: it
  // counts down, and the line disappears, only when the panel is drawn again.
  const noiseLeft = (noise ?? 0) - Date.now()
  // A note takes precedence over the general words for a failed voice, and shows even if the
  // status is not failed. The retry button depends on onRetry being there.
  return (
    <>
      {status === 'queued' && (
        <p class={styles.line} role="status">
          {translate('st.make.voice')}
        </p>
      )}
      {(status === 'failed' || note) && (
        <p class={styles.line} role="alert">
          <span>{note || translate('st.player.voiceFailed')}</span>
          {onRetry && (
            <button type="button" onClick={() => onRetry()}>
              {translate('stock.retry')}
            </button>
          )}
        </p>
      )}
      {noiseLeft > 0 && (
        <p class={styles.line}>
          <span>
            {translate('snd.white')} · {translate('snd.left', { t: timeLeft(noiseLeft) })}
          </span>
          <button type="button" onClick={() => onHush()}>
            {translate('snd.stopBtn')}
          </button>
        </p>
      )}
    </>
  )
}

/** Like the keys of a recorder, the buttons keep their order in every script. */
function Transport({ playing, ready, status, note, at, len, onToggle, onSeek }: LightPanelProps) {
  // The spinner promises that something is coming, so it gives way to the play icon once the voice
  // has failed or a note says what is wrong. The buttons stay disabled all the same until the
  // voice is ready.
  const isWaiting = !ready && status !== 'failed' && !note
  // Jumps are held within the story: from second 10 back leads to 0, and from 50 of 60 forward
  // leads to 60. While the length is still 0 there is no upper bound, or each jump forward would
  // land at the start.
  return (
    <div class={styles.transport} dir="ltr">
      <button
        type="button"
        disabled={!ready}
        aria-label={translate('st.light.back15')}
        onClick={() => onSeek(Math.max(0, at - JUMP_SECONDS))}
      >
        −15
      </button>
      <button
        type="button"
        class={styles.play}
        disabled={!ready}
        aria-label={translate(playing ? 'st.player.pause' : 'st.player.play')}
        onClick={() => onToggle()}
      >
        {isWaiting ? <Spinner /> : playing ? <PauseIcon /> : <PlayIcon />}
      </button>
      <button
        type="button"
        disabled={!ready}
        aria-label={translate('st.light.fwd15')}
        onClick={() => onSeek(len > 0 ? Math.min(len, at + JUMP_SECONDS) : at + JUMP_SECONDS)}
      >
        +15
      </button>
    </div>
  )
}
