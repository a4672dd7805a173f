/** What a parent can set at every night light. */

import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { usePageFocus } from '../../../kit/pageFocus'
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

type UnseenButtonProps = { isOut: boolean; onPanel: () => void; onClose: () => void }

/** While the panel is away, a touch of the light does all. Whoever listens to the screen finds this instead. */
export function UnseenButton({ isOut, onPanel, onClose }: UnseenButtonProps) {
  const button = usePageFocus<HTMLButtonElement>()
  return (
    <button
      // A light that goes out says nothing: the child sleeps.
      ref={isOut ? undefined : button}
      type="button"
      class={controls.unseen}
      aria-expanded={isOut ? undefined : false}
      tabIndex={-1}
      onClick={isOut ? onClose : onPanel}
    >
      {translate('snd.light')}
    </button>
  )
}
