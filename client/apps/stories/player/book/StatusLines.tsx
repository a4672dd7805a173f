/** What there is to say about the narration, in a few quiet lines. */

import { useLayoutEffect, useRef } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { lazyPart } from '../../../../kit/lazyPart'
import type { BookProps } from './props'
import styles from './StatusLines.module.css'

/** Comes with the end screen, where the noise begins. */
const NoiseLine = lazyPart(() => import('./NoiseLine').then((module) => module.NoiseLine))

export type Status = Pick<BookProps, 's' | 'status' | 'note' | 'noise' | 'onRetry' | 'onHush'>

type StatusProps = {
  inputs: Status
  isKid: boolean
  isUnderText?: boolean
  /** The page shows no pictures, so nobody waits for them. */
  hasNoPictures: boolean
}

export function StatusLines({ inputs, isKid, isUnderText, hasNoPictures }: StatusProps) {
  const { s, status = null, note, noise, onRetry, onHush } = inputs
  const lines = useRef<HTMLDivElement>(null)
  // A line that goes leaves its room empty: the text over it would be cut into other pages while it is read.
  useLayoutEffect(() => {
    if (isUnderText && lines.current) lines.current.style.minHeight = `${lines.current.offsetHeight}px`
  }, [s.drawing, status, note])
  const retry = onRetry && (
    <button type="button" class={styles.retry} onClick={() => onRetry()}>
      {translate('stock.retry')}
    </button>
  )
  return (
    <div ref={lines} class={styles.lines}>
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
