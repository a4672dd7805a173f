import { formatDuration } from '../../../../core/platform/duration'
import { MINUTE_MS } from '../../../../core/platform/spans'
import { currentLang, translate } from '../../../../core/text/catalogue'
import { StopIcon } from '../../../../kit/icons'
import { NotesIcon } from '../../../../kit/moreIcons'
import { useTicker } from '../../../../kit/ticker'
import styles from './NoiseLine.module.css'
import lines from './StatusLines.module.css'

const NOISE_TICK_MS = 20_000

type NoiseLineProps = { until: number; form: 'status' | 'button'; onHush: () => void }

/** The white noise after the story, and how long it still goes on. */
export function NoiseLine({ until, form, onHush }: NoiseLineProps) {
  useTicker(NOISE_TICK_MS)
  const left = until - Date.now()
  if (left <= 0) return null
  const time = formatDuration(Math.ceil(left / MINUTE_MS) * MINUTE_MS, currentLang)
  const white = translate('snd.white')
  const text = `${white} · ${translate('snd.left', { t: time })}`
  const stop = translate('snd.stop', { name: white })
  if (form === 'button') {
    return (
      <button type="button" class={styles.noiseButton} aria-label={stop} onClick={() => onHush()}>
        <span>{text}</span>
        <StopIcon />
        {translate('snd.stopBtn')}
      </button>
    )
  }
  return (
    <p class={styles.noise}>
      <NotesIcon class={styles.pulse} />
      {text}
      <button type="button" class={lines.retry} aria-label={stop} onClick={() => onHush()}>
        {translate('snd.stopBtn')}
      </button>
    </p>
  )
}
