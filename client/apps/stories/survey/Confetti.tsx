/*
 * Draws a burst of falling pieces into the page's body and takes them away by a timer. Whoever
 * prefers less motion sees none.
 */
import { createPortal } from 'preact/compat'
import { useEffect, useState } from 'preact/hooks'
import { useMediaQuery } from '../../../kit/mediaQuery'
import styles from './Confetti.module.css'

const PIECES = 30
const GONE_AFTER_MS = 3_200

/** Falls over the whole screen once, and is gone. */
export function Confetti() {
  // Made once, on the first render: a later render must not throw the pieces to new places.
  const [pieces, setPieces] = useState(() => Array.from({ length: PIECES }, newPiece))
  const isCalm = useMediaQuery('(prefers-reduced-motion: reduce)')
  useEffect(() => {
    const timer = setTimeout(() => setPieces([]), GONE_AFTER_MS)
    // When the thanks are closed early, no timer is left to set state.
    return () => clearTimeout(timer)
  }, [])
  if (isCalm || pieces.length === 0) return null
  return createPortal(
    <div class={styles.confetti} aria-hidden="true">
      {pieces.map((style, index) => (
        <i key={index} style={style} />
      ))}
    </div>,
    document.body,
  )
}

/**
 * Reaches `least` but stays below `most`: between 6 and 12, a random 0.5 gives 9.
 */
const between = (least: number, most: number) => least + Math.random() * (most - least)

const newPiece = () => ({
  insetInlineStart: `${between(0, 100)}%`,
  '--size': `${between(6, 12)}px`,
  animationDelay: `${between(0, 0.8)}s`,
  animationDuration: `${between(1.8, 3)}s`,
})
