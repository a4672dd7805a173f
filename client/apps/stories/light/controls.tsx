/** What a parent can set at every night light. */

import { translate } from '../../../core/text/catalogue'
import { Slider } from '../../../kit/Slider'
import { Choice } from './Choice'
import { BRIGHTNESS, type LightTone } from './look'
import styles from './panel.module.css'

export const ToneChoice = ({ tone, onChange }: { tone: LightTone; onChange: (tone: LightTone) => void }) => (
  <Choice
    label={translate('snd.lightTone')}
    value={tone}
    items={[
      ['warm', translate('snd.lightWarm')],
      ['red', translate('snd.lightRed')],
    ]}
    onChange={onChange}
  />
)

type BrightnessProps = { brightness: number; onChange: (brightness: number) => void }

export const BrightnessRow = ({ brightness, onChange }: BrightnessProps) => (
  <div class={styles.brightness}>
    <span aria-hidden="true">{translate('snd.lightBright')}</span>
    <Slider
      slim
      label={translate('snd.lightBright')}
      value={brightness}
      {...BRIGHTNESS}
      onChange={onChange}
    />
    <span aria-hidden="true">{brightness}</span>
  </div>
)
