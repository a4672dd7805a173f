/** A dim light that goes out together with the sleep sound. */

import { createPortal } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { MINUTE_MS } from '../../../core/platform/spans'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import { useFocusWithin } from '../../../kit/focus'
import { useInertBehind } from '../../../kit/inert'
import { usePageFocus } from '../../../kit/pageFocus'
import { useTicker } from '../../../kit/ticker'
import { useBareScreen } from '../light/bareScreen'
import { BrightnessRow, ToneChoice, UnseenButton } from '../light/controls'
import dialogStyles from '../light/dialog.module.css'
import { fadeText, gainOf, type LightEnd, stepOf } from '../light/lasting'
import type { LightTone } from '../light/look'
import panelStyles from '../light/panel.module.css'
import { useKeys, useTouch } from '../light/touch'
import styles from './NightLight.module.css'
import { soundTitle } from './registry'
import { SoundBubble } from './SoundBubble'
import { SoundIcon } from './SoundIcon'
import { setNightLight } from './screenLight'
import { soundTimerText } from './timer'
import { useSoundPlayer } from './useSoundPlayer'

/** How long the light lasts beside a sound without an end. */
const USUAL_MINUTES = 120
const USUAL_BRIGHTNESS = 60

type NightLightProps = {
  onClose: () => void
  /** Keeps the screen on, almost dark, when the light has gone out. */
  awake?: boolean
  /** The brightness and who keeps it; absent, the light keeps it itself. */
  bright?: number
  /**
   * Goes together with bright: given bright alone, changes would land in the light's own state,
   * which bright hides.
   */
  onBright?: (brightness: number) => void
}

/**
 * Drawn straight into the body, so that no parent's clipping or stacking can cut the light off.
 */
export default function NightLight(props: NightLightProps) {
  return createPortal(<LightDialog {...props} />, document.body)
}

/**
 * Nearly everything here follows from the clock: each render works out the end, how much light is
 * left and whether it is out, and from these come the glow, the screen's brightness and whether
 * the panel shows. The sound player is shared with the panel's buttons, so choosing another sound
 * can move the end as well.
 */
function LightDialog({ onClose, awake = false, bright, onBright }: NightLightProps) {
  const dialog = useRef<HTMLDivElement>(null)
  const player = useSoundPlayer()
  const { prefs, playing } = player
  const [tone, setTone] = useState<LightTone>('warm')
  const [ownBrightness, setOwnBrightness] = useState(USUAL_BRIGHTNESS)
  const [isPanelOpen, setPanelOpen] = useState(true)
  const brightness = bright ?? ownBrightness
  const setBrightness = onBright ?? setOwnBrightness
  // Works from the state at the time of the call, so a key or touch handler kept from an earlier
  // render still turns the panel the right way.
  const turnPanel = () => setPanelOpen((wasOpen) => !wasOpen)

  // Read once for each render, so that the gain, the texts and the next step agree on the same
  // moment.
  const now = Date.now()
  const minutes = prefs.minutes ?? USUAL_MINUTES
  // Fixed at the first render; worked out each time, the end would move ahead with the clock and
  // never come. Opened at 21:00 with no sound and no minutes chosen, it is 23:00. It also serves
  // when the sound stops or has no end.
  const [openedUntil] = useState(playing?.endsAt ?? now + minutes * MINUTE_MS)
  // A running sound's own end goes first, so a changed timer moves the light too. The fade can't
  // outlast the whole time: a fade of 20 minutes with a timer of 15 becomes 15.
  const end: LightEnd = {
    at: playing?.endsAt ?? openedUntil,
    fadeMs: Math.min(prefs.fade, minutes) * MINUTE_MS,
  }
  // Runs down to 0 and multiplies the glow's opacity: at brightness 60 that is 0.3 + 0.42 = 0.72
  // with full gain, and 0.36 at half.
  const gain = gainOf(end, now)
  const isOut = gain === 0
  // Time passing changes no state, so without the ticker the fade would stand still until somebody
  // touched something.
  useTicker(stepOf(end, now))

  useEffect(() => {
    // Brightness 60 gives 0.02 + 0.3 = 0.32, and 100 gives 0.52. Once the light is out the
    // brightness no longer counts: the value is 0.01, and only awake keeps the first argument
    // true.
    setNightLight(!isOut || awake, isOut ? 0.01 : 0.02 + brightness / 200)
  }, [isOut, awake, brightness])
  // Kept apart from the effect above, whose cleanup would run at every change of brightness; this
  // one lets go of the screen only when the dialog closes.
  useEffect(() => () => setNightLight(false, 0), [])
  useBareScreen()
  useInertBehind(dialog)
  useFocusWithin(dialog)

  // When the light goes out, the panel goes with it even if it was open; UnseenButton then takes
  // its place.
  const isPanelShown = isPanelOpen && !isOut
  const status = usePageFocus<HTMLParagraphElement>(isPanelShown, true)
  // Keys and touch get the same turnPanel and onClose, so both ways act on one state, and both are
  // told when the light is out.
  useKeys({ isOut, isPanelShown, onPanel: turnPanel, onClose })
  const touch = useTouch({ isOut, brightness, onBrightness: setBrightness, onTap: turnPanel, onClose })

  return (
    <div
      ref={dialog}
      class={dialogStyles.dialog}
      role="dialog"
      aria-modal="true"
      aria-label={translate('snd.light')}
      tabIndex={-1}
    >
      <div class={dialogStyles.light} {...touch}>
        <div
          class={classes(styles.glow, styles[tone])}
          style={{ opacity: (0.3 + (0.7 * brightness) / 100) * gain }}
        />
      </div>
      {!isPanelShown && <UnseenButton isOut={isOut} onPanel={turnPanel} onClose={onClose} />}
      {isPanelShown && (
        <div class={panelStyles.panel}>
          <div class={panelStyles.settings}>
            <p class={panelStyles.hint}>{translate('snd.lightTap')}</p>
            <p ref={status} class={styles.status} tabIndex={-1}>
              {fadeText(end, now)}
            </p>
            {playing && (
              <p class={styles.playing}>
                <SoundIcon id={playing.id} size={16} />
                <span>
                  {soundTitle(playing.id)}
                  {playing.endsAt !== null && ` · ${soundTimerText(playing.endsAt, prefs, now)}`}
                </span>
              </p>
            )}
            <fieldset class={styles.sounds} aria-label={translate('snd.title')}>
              {player.ids.map((id) => (
                <button
                  key={id}
                  type="button"
                  aria-label={soundTitle(id)}
                  aria-pressed={playing?.id === id}
                  onClick={() => player.choose(id)}
                >
                  <SoundBubble id={id} on={playing?.id === id} busy={player.busy === id} size={44} />
                </button>
              ))}
            </fieldset>
            {player.hasFailed && (
              <p class={panelStyles.line} role="alert">
                {translate('snd.shelf.noNet')}
              </p>
            )}
            <ToneChoice tone={tone} onChange={setTone} />
            <BrightnessRow brightness={brightness} onChange={setBrightness} />
          </div>
          <button type="button" class={classes(panelStyles.wide, panelStyles.off)} onClick={onClose}>
            {translate('snd.lightOff')}
          </button>
        </div>
      )}
    </div>
  )
}
