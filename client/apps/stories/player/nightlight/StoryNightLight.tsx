/** The light that stays on while a story is read in the dark. */

import { createPortal } from 'preact'
import { useMemo, useRef, useState } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import kit from '../../../../kit/controls.module.css'
import { useFocusWithin } from '../../../../kit/focus'
import { useInertBehind } from '../../../../kit/inert'
import { usePageFocus } from '../../../../kit/pageFocus'
import { UnseenButton } from '../../light/controls'
import styles from '../../light/dialog.module.css'
import { useKeys, useTouch } from '../../light/touch'
import { COUNTDOWN_SECONDS, useCountdown } from '../countdown'
import { setAutoNext, useAutoNext } from '../preferences'
import { LightPanel } from './LightPanel'
import { LightPicture } from './LightPicture'
import { useFade, useScreen } from './lasting'
import { timeText } from './lightEnd'
import type { LiveLight } from './live'
import { NextStory } from './NextStory'
import { usePanel, useRoomAbove } from './panel'
import type { StoryNightLightProps } from './props'
import { type NightLightSettings, readNightLight, saveNightLight } from './settings'
import { speakerSlots } from './speakers'

export default function StoryNightLight(props: StoryNightLightProps) {
  return createPortal(<LightDialog {...props} />, document.body)
}

function LightDialog(props: StoryNightLightProps) {
  const { story, marks, words, playing, ended, endedUnheardAt, at, len, speed, noise = null } = props
  const { after, onHush, onClose } = props
  // `ended` wins over `playing`: with both set, the panel and the picture are told that nobody
  // speaks.
  const isSpeaking = playing && !ended

  const dialog = useRef<HTMLDivElement>(null)
  const panel = usePanel(dialog, isSpeaking)
  const [settings, setSettings] = useState(readNightLight)
  // Stays null until a tail is picked in this dialog; one read from the saved settings doesn't
  // count. `lightEnd` needs it for tail '0': picked 40 s after the end, the light fades until 45 s
  // instead of being out since 30 s.
  const [tailChosenAt, setTailChosenAt] = useState<number | null>(null)
  function choose(changes: Partial<NightLightSettings>) {
    saveNightLight(changes)
    setSettings((before) => ({ ...before, ...changes }))
    // '0' is a non-empty string, so choosing no light passes this check too, while a change of
    // brightness alone doesn't.
    if (changes.tail) setTailChosenAt(Date.now())
    panel.touched()
  }

  const { nightlight } = useAutoNext()
  const { autoNext = nightlight } = props
  // A story with `endedUnheardAt` set never makes the next one due. This has to come before
  // `useFade`: while the next story is pending the light gets no end, and after a stop its time
  // counts from then.
  const next = usePending(Boolean(autoNext && after && endedUnheardAt === undefined), ended)
  const playback = { playing, ended, endedUnheardAt, isNextPending: next.isPending, noise }
  const { end, gain } = useFade(playback, settings.tail, tailChosenAt)
  const isOut = gain === 0
  const isPanelShown = panel.isOpen && !isOut
  const controls = useRef<HTMLDivElement>(null)
  const title = usePageFocus<HTMLHeadingElement>(panel.isHeld, true)
  const room = useRoomAbove(controls)
  const countdown = useCountdown(
    next.isPending,
    {
      onStart: onHush,
      onOver: () => after?.onOpen(),
      onMissed: next.stop,
      // Being a function, it reads `document.hidden` when asked, not at the last render.
      isUnseen: () => isOut || document.hidden,
    },
    isOut,
  )
  // The screen follows the chosen brightness, not the fading gain: at 50 it is set to 0.08 + 0.385
  // = 0.465, and it drops to 0.01 only once the light is out.
  useScreen(isOut, settings.brightness)

  useInertBehind(dialog)
  useFocusWithin(dialog)
  useKeys({ isOut, isPanelShown, onPanel: panel.turn, onClose })
  const touch = useTouch({
    isOut,
    brightness: settings.brightness,
    onBrightness: (brightness) => choose({ brightness }),
    onTap: panel.turn,
    onClose,
  })

  const speakers = useMemo(() => speakerSlots(story.segments), [story.segments])
  // Pairs the reported position with a reading of the clock that the canvas also draws by. A
  // change of `playing`, `ended` or `speed` takes a new reading even if `at` stays the same.
  const anchor = useMemo(() => ({ at, toldAt: performance.now() }), [at, playing, ended, speed])
  const light: LiveLight = {
    ...settings,
    marks,
    words,
    segments: story.segments,
    speakers,
    length: len,
    speed,
    isSpeaking,
    anchor,
    gain,
    isOut,
    room,
  }

  // It also switches the status line below, whose text holds the constant COUNTDOWN_SECONDS so
  // that it doesn't change with each tick.
  const nextStory = countdown !== undefined && after && !isOut && (
    <NextStory seconds={countdown} story={after} onStop={next.stop} />
  )

  return (
    <div
      ref={dialog}
      class={styles.dialog}
      role="dialog"
      aria-modal="true"
      aria-label={translate('snd.light')}
      tabIndex={-1}
    >
      <p class={kit.unseen} role="status">
        {nextStory && translate('st.auto.in', { s: COUNTDOWN_SECONDS })}
      </p>
      <div class={styles.light} {...touch}>
        <LightPicture light={light} />
      </div>
      {isPanelShown ? (
        <LightPanel
          {...props}
          panel={controls}
          heading={title}
          time={timeText(props, end, Date.now())}
          settings={settings}
          onChoose={choose}
          autoNext={autoNext}
          onAutoNext={(on) => setAutoNext('nightlight', on)}
          onRestart={() => {
            // Without the stop, the next story would stay pending until the props no longer report
            // an end.
            next.stop()
            props.onRestart()
          }}
          nextStory={nextStory}
        />
      ) : (
        <>
          <UnseenButton isOut={isOut} onPanel={panel.hold} onClose={onClose} />
          {nextStory && <div class={styles.alone}>{nextStory}</div>}
        </>
      )}
    </div>
  )
}

/** Whether the next story is about to open by itself; a stop holds until a story plays again. */
function usePending(isDue: boolean, ended: boolean) {
  const [isStopped, setStopped] = useState(false)
  // State is set while rendering, so the condition on `isStopped` is what keeps this from
  // repeating without end.
  if (isStopped && !ended) setStopped(false)
  return { isPending: ended && isDue && !isStopped, stop: () => setStopped(true) }
}
