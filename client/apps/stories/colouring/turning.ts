/** Turns the page for a child who can't turn the phone. */

import { isNative } from '../../../core/platform/app'
import { setLandscape } from '../../../core/platform/screen'

declare global {
  interface Window {
    /** A frame around the page that can turn it. */
    __standRotate?: () => void
  }
}

export const canRotate = () => isNative() || typeof window.__standRotate === 'function'

/** Answers whether the phone was asked to lie down; nothing when somebody else turns the page. */
export function rotate(): boolean | undefined {
  if (window.__standRotate) {
    window.__standRotate()
    return undefined
  }
  const isWished = innerWidth <= innerHeight
  setLandscape(isWished)
  return isWished
}
