import { isNative } from '../../../core/platform/app'
import { translate } from '../../../core/text/catalogue'
import { CheckIcon, PlayIcon } from '../../../kit/icons'
import { PictureIcon, ReadIcon } from '../../../kit/moreIcons'
import { Segmented } from '../../../kit/Segmented'
import { Sheet } from '../../../kit/Sheet'
import { Toggle } from '../../../kit/Toggle'
import { setVideoQuality } from '../media/hd'
import { setViewMode, type ViewMode } from '../media/viewMode'
import { DIM_DELAYS, type DimDelay, setAutoNext, useAutoNext } from '../player/preferences'
import type { ReminderSetting } from '../shell/reminder'
import styles from './PlaybackSettings.module.css'
import { Card, CardChoice } from './rows'

/** The switch that shows or hides the toys in the third tab. */
export type ToysChoice = { on: boolean; set: (isOn: boolean) => void }

const VIEWS = {
  full: {
    Icon: PlayIcon,
    title: 'st.set.view.full',
    pros: ['st.set.view.fullPro1', 'st.set.view.fullPro2', 'st.set.view.fullPro3'],
  },
  still: {
    Icon: PictureIcon,
    title: 'st.set.view.still',
    pros: ['st.set.view.stillPro1', 'st.set.view.stillPro2', 'st.set.view.stillPro3'],
  },
  text: {
    Icon: ReadIcon,
    title: 'st.set.view.text',
    pros: ['st.set.view.textPro1', 'st.set.view.textPro2', 'st.set.view.textPro3'],
  },
} as const

const AUTO_NEXT = [
  ['normal', 'st.auto.normal'],
  ['nightlight', 'st.auto.nightlight'],
  ['kid', 'st.auto.kid'],
] as const

export const dimLabel = (seconds: number) => {
  if (seconds === 0) return translate('st.set.dimNever')
  return seconds < 60 ? translate('st.set.dimSec', { n: seconds }) : translate('st.min', { n: seconds / 60 })
}

type PlaybackSettingsProps = {
  mode: ViewMode
  hdQuality: boolean
  noise: boolean
  onNoise: (isOn: boolean) => void
  dim: DimDelay
  onDim: (seconds: DimDelay) => void
  remind: ReminderSetting
  remindDenied: boolean
  onRemindToggle: (isOn: boolean) => void
  onRemindTime: (time: string) => void
  toys?: ToysChoice
  onClose: () => void
}

export default function PlaybackSettings(props: PlaybackSettingsProps) {
  const { mode, remind, toys } = props
  const autoNext = useAutoNext()
  return (
    <Sheet title={translate('st.set.playback')} wide onClose={props.onClose}>
      <Card title={translate('st.set.view')}>
        <CardChoice
          label={translate('st.set.view')}
          value={mode}
          items={['full', 'still', 'text']}
          class={styles.views}
          onChange={setViewMode}
          draw={(view, isChosen) => {
            const { Icon, title, pros } = VIEWS[view]
            return (
              <>
                <b>
                  <Icon lit={isChosen} />
                  {translate(title)}
                </b>
                {pros.map((pro) => (
                  <span key={pro}>
                    <CheckIcon />
                    {translate(pro)}
                  </span>
                ))}
              </>
            )
          }}
        />
      </Card>
      <Card title={translate('st.set.quality')}>
        <Segmented
          label={translate('st.set.quality')}
          value={props.hdQuality ? 'hd' : 'sd'}
          items={[
            ['sd', 'SD'],
            ['hd', 'HD'],
          ]}
          onChange={setVideoQuality}
        />
        <p>{translate('st.set.qualityText')}</p>
      </Card>
      <Card title={translate('st.auto.title')} hint={translate('st.auto.hint')}>
        {AUTO_NEXT.map(([context, label]) => (
          <Toggle
            key={context}
            wrap
            on={autoNext[context]}
            label={translate(label)}
            onChange={(isOn) => setAutoNext(context, isOn)}
          />
        ))}
      </Card>
      {isNative() && (
        <Card>
          <Toggle wrap on={props.noise} label={translate('st.set.noise')} onChange={props.onNoise} />
        </Card>
      )}
      <Card title={translate('st.set.dim')}>
        <Segmented
          label={translate('st.set.dim')}
          value={props.dim}
          items={DIM_DELAYS.map((seconds) => [seconds, dimLabel(seconds)] as const)}
          onChange={props.onDim}
        />
        <p>{translate('st.set.dimText')}</p>
      </Card>
      {isNative() && (
        <Card>
          <Toggle wrap on={remind.on} label={translate('st.remind.label')} onChange={props.onRemindToggle} />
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
          <p>{translate(props.remindDenied ? 'st.remind.denied' : 'st.remind.hint')}</p>
        </Card>
      )}
      {toys && (
        <Card>
          <Toggle wrap on={toys.on} label={translate('st.set.toys')} onChange={toys.set} />
          <p>{translate('st.set.toysText')}</p>
        </Card>
      )}
    </Sheet>
  )
}
