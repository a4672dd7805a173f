/** Turns the page for a child who can't turn the phone. */

import { useEffect, useRef } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { setLandscape } from '../../../core/platform/screen'
import { useLatest } from '../../../kit/latest'

/** A turning phone changes its window more than once. */
const RESIZED_MS = 500

declare global {
  interface Window {
    /** A frame around the page that can turn it. */
    __standRotate?: () => void
  }
}

export const canRotate = () => isNative() || typeof window.__standRotate === 'function'

/** Answers whether the phone was asked to lie down; nothing when somebody else turns the page. */
function rotate(): boolean | undefined {
  if (window.__standRotate) {
    window.__standRotate()
    return undefined
  }
  const isWished = innerWidth <= innerHeight
  setLandscape(isWished)
  return isWished
}

/** Answers how to turn the page. Follows a window that changes its shape while `isTurnable`. */
export function useTurning(isTurnable: boolean, onTurned: () => void): () => void {
  const latest = useLatest(onTurned)
  const isLying = useRef(false)
  useEffect(
    () => () => {
      if (isLying.current) setLandscape(false)
    },
    [],
  )
  useEffect(() => {
    if (!isTurnable) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const resized = () => {
      clearTimeout(timer)
      timer = setTimeout(() => latest.current(), RESIZED_MS)
    }
    addEventListener('resize', resized)
    return () => {
      clearTimeout(timer)
      removeEventListener('resize', resized)
    }
  }, [isTurnable])
  return () => {
    isLying.current = rotate() ?? isLying.current
  }
}
