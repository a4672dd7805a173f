import { useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import styles from './BookView.module.css'

/** A click follows its touch at once; a long press has none. */
const CLICK_COMES_MS = 400

type DimLayerProps = { isDimmed: boolean; onWake?: () => void }

/** Darkens a screen that nobody touches. The touch that lights it up again does nothing else. */
export function DimLayer({ isDimmed, onWake }: DimLayerProps) {
  const [isTouched, setTouched] = useState(false)
  return (
    <div
      class={classes(styles.dim, isDimmed && styles.dimmed, isTouched && styles.touched)}
      onPointerDown={() => {
        setTouched(true)
        onWake?.()
        void touchIsOver().then(() => setTouched(false))
      }}
    />
  )
}

const touchIsOver = () =>
  new Promise<void>((resolve) => {
    const listening = new AbortController()
    const end = () => {
      listening.abort()
      resolve()
    }
    const { signal } = listening
    addEventListener('click', end, { signal, capture: true })
    addEventListener('pointercancel', end, { signal })
    addEventListener('pointerup', () => setTimeout(end, CLICK_COMES_MS), { signal })
  })
