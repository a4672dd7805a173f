/** What there is to say about the narration, in a few quiet lines. */

import { formatDuration } from '../../../../core/platform/duration'
import { MINUTE_MS } from '../../../../core/platform/spans'
import { currentLang, translate } from '../../../../core/text/catalogue'
import { StopIcon } from '../../../../kit/icons'
import { NotesIcon } from '../../../../kit/moreIcons'
import { useTicker } from '../../../../kit/ticker'
import type { BookProps } from './props'
import styles from './StatusLines.module.css'

const NOISE_TICK_MS = 20_000

export type Status = Pick<BookProps, 's' | 'status' | 'note' | 'noise' | 'onRetry' | 'onHush'>

type StatusProps = {
  inputs: Status
  isKid: boolean
  /** The page shows no pictures, so nobody waits for them. */
  hasNoPictures: boolean
}

export function StatusLines({ inputs, isKid, hasNoPictures }: StatusProps) {
  const { s, status = null, note, noise, onRetry, onHush } = inputs
  const retry = onRetry && (
    <button type="button" class={styles.retry} onClick={() => onRetry()}>
      {translate('stock.retry')}
    </button>
  )
  return (
    <div class={styles.lines}>
      {s.drawing && !hasNoPictures && <p>{translate('st.book.drawing')}</p>}
      {status === 'queued' && <p>{translate('st.make.voice')}</p>}
      {status === 'failed' && (
        <p role="alert">
          {translate('st.player.voiceFailed')}
          {retry}
        </p>
      )}
      {status === null && <p>{translate('st.player.pickVoice')}</p>}
      {note && (
        <p role="alert">
          {note}
          {status !== 'failed' && retry}
        </p>
      )}
      {noise && onHush && !isKid && <NoiseLine until={noise} form="status" onHush={onHush} />}
    </div>
  )
}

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
      <button type="button" class={styles.retry} aria-label={stop} onClick={() => onHush()}>
        {translate('snd.stopBtn')}
      </button>
    </p>
  )
}
