import { useState } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import styles from './PageScrubber.module.css'

export type PageScrubberProps = {
  page: number
  total: number
  /** The page and their number, as they are read out. */
  folio: string
  disabled?: boolean
  /** Shows the knob also while nobody pulls it. */
  showDot?: boolean
  /** The pages on which another scene begins. */
  sceneStarts: number[]
  /** The picture of the current scene. */
  thumbUrl?: string
  onGo: (page: number) => void
}

/** A track to pull through the pages of a book. */
export function PageScrubber(inputs: PageScrubberProps) {
  const { page, total, folio, disabled, showDot, sceneStarts, thumbUrl, onGo } = inputs
  const [isHeld, setHeld] = useState(false)
  const placeOf = (at: number) => (total > 1 ? (at / (total - 1)) * 100 : 100)
  const release = () => setHeld(false)

  return (
    <div
      class={classes(
        styles.scrubber,
        isHeld && styles.held,
        showDot && styles.dotted,
        disabled && styles.off,
      )}
      style={{ '--place': `${placeOf(page)}%` }}
    >
      <span class={styles.track}>
        <span class={styles.done} />
        {isHeld &&
          sceneStarts.map((start) => (
            <span key={start} class={styles.tick} style={{ insetInlineStart: `${placeOf(start)}%` }} />
          ))}
      </span>
      <span class={styles.knob} />
      {isHeld && (
        <span class={styles.place} aria-hidden="true">
          <span class={styles.bubble}>
            {thumbUrl && <img src={thumbUrl} alt="" />}
            {folio}
          </span>
        </span>
      )}
      <input
        type="range"
        min={0}
        max={Math.max(0, total - 1)}
        step={1}
        value={page}
        disabled={disabled}
        aria-label={translate('st.book.pages')}
        aria-valuetext={folio}
        onInput={(event) => onGo(Number(event.currentTarget.value))}
        onPointerDown={() => setHeld(!disabled)}
        onPointerUp={release}
        onPointerCancel={release}
        onBlur={release}
      />
    </div>
  )
}
