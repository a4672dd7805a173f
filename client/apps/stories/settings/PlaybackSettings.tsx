/*
 * Draws the sheet for how stories are played: pictures, video quality, what goes on by itself,
 * dimming, and on a native app also noise and the reminder. Values come from two sides. Noise,
 * dimming, the reminder and the toys are held by the caller and changed through its callbacks,
 * while video quality and auto-next are written straight to their own stores. dimLabel is shared
 * with the settings list, so that its summary words a delay as this sheet does.
 */
import { isNative } from '../../../core/platform/app'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Segmented } from '../../../kit/Segmented'
import { Sheet } from '../../../kit/Sheet'
import { Toggle } from '../../../kit/Toggle'
import { setVideoQuality } from '../media/hd'
import { PicturesSection } from '../player/book/PicturesSection'
import { SheetSection } from '../player/book/SheetSection'
import { DIM_DELAYS, type DimDelay, setAutoNext, useAutoNext } from '../player/preferences'
import styles from './PlaybackSettings.module.css'
import type { ReminderSetting } from './reminder'

/** The switch that shows or hides the toys in the third tab. */
export type ToysChoice = { on: boolean; set: (isOn: boolean) => void }

/**
 * Each context is both the key read from useAutoNext and the one handed to setAutoNext; the second
 * item is the catalogue key of its label.
 */
const AUTO_NEXT = [
  ['normal', 'st.auto.normal'],
  ['nightlight', 'st.auto.nightlight'],
  ['kid', 'st.auto.kid'],
] as const

/**
 * Switches to minutes from 60 on: 30 gives n = 30 in seconds, 120 gives n = 2 in minutes. Nothing
 * is rounded, so 90 would give 1.5. Zero has a wording of its own, which both callers pick before
 * coming here.
 */
const delayText = (seconds: number) =>
  seconds < 60 ? translate('st.set.dimSec', { n: seconds }) : translate('st.min', { n: seconds / 60 })

/** When an idle book goes dark, in a line that sums up several choices. */
export const dimLabel = (seconds: number) =>
  seconds === 0 ? translate('st.set.dimNever') : delayText(seconds)

type PlaybackSettingsProps = {
  hdQuality: boolean
  /**
   * Shown only in a native app, like the reminder.
   */
  noise: boolean
  onNoise: (isOn: boolean) => void
  dim: DimDelay
  /**
   * Receives one of DIM_DELAYS, where 0 stands for never going dark.
   */
  onDim: (seconds: DimDelay) => void
  remind: ReminderSetting
  /**
   * Only swaps the hint under the reminder for one about the refusal; the switch itself stays
   * usable.
   */
  remindDenied: boolean
  onRemindToggle: (isOn: boolean) => void
  /**
   * Gets the raw value of a time input: "HH:MM" in 24 hours, or an empty string when the field is
   * cleared.
   */
  onRemindTime: (time: string) => void
  /**
   * Left out, the toys switch is not drawn; outside a native app the whole last block then goes
   * with it.
   */
  toys?: ToysChoice
  onClose: () => void
}

export default function PlaybackSettings(props: PlaybackSettingsProps) {
  const { remind, toys } = props
  // Subscribes to the stored switches, so a setAutoNext below comes back as a new render without
  // local state.
  const autoNext = useAutoNext()
  // The time field appears only while the reminder is on. In the dimming picker zero reads
  // 'st.set.dimOff', whereas dimLabel uses 'st.set.dimNever', because a summary line has no
  // heading beside it to explain a bare "off".
  return (
    <Sheet title={translate('st.set.playback')} wide onClose={props.onClose}>
      <PicturesSection />
      <SheetSection label={translate('st.set.quality')}>
        <Segmented
          label={translate('st.set.quality')}
          value={props.hdQuality ? 'hd' : 'sd'}
          items={[
            ['sd', 'SD'],
            ['hd', 'HD'],
          ]}
          onChange={setVideoQuality}
        />
        <Hint text={translate('st.set.qualityText')} />
      </SheetSection>
      <SheetSection label={translate('st.auto.title')} class={styles.switches}>
        {AUTO_NEXT.map(([context, label]) => (
          <Toggle
            key={context}
            on={autoNext[context]}
            label={translate(label)}
            onChange={(isOn) => setAutoNext(context, isOn)}
          />
        ))}
        <Hint text={translate('st.auto.hint')} />
      </SheetSection>
      {isNative() && (
        <div class={styles.others}>
          <Toggle on={props.noise} label={translate('st.set.noise')} onChange={props.onNoise} />
        </div>
      )}
      <SheetSection label={translate('st.set.dim')}>
        <Segmented
          label={translate('st.set.dim')}
          value={props.dim}
          items={DIM_DELAYS.map(
            (seconds) => [seconds, seconds === 0 ? translate('st.set.dimOff') : delayText(seconds)] as const,
          )}
          onChange={props.onDim}
        />
        <Hint text={translate('st.set.dimText')} />
      </SheetSection>
      {(isNative() || toys) && (
        <div class={styles.others}>
          {isNative() && (
            <>
              <Toggle on={remind.on} label={translate('st.remind.label')} onChange={props.onRemindToggle} />
              {remind.on && (
                <label class={styles.time}>
                  {translate('st.remind.at')}
                  <input
                    type="time"
                    value={remind.time}
                    onChange={(event) => props.onRemindTime(event.currentTarget.value)}
                  />
                </label>
              )}
              <Hint text={translate(props.remindDenied ? 'st.remind.denied' : 'st.remind.hint')} />
            </>
          )}
          {toys && (
            <>
              <Toggle on={toys.on} label={translate('st.set.toys')} onChange={toys.set} />
              <Hint text={translate('st.set.toysText')} />
            </>
          )}
        </div>
      )}
    </Sheet>
  )
}

const Hint = ({ text }: { text: string }) => <p class={classes(controls.note, styles.hint)}>{text}</p>
