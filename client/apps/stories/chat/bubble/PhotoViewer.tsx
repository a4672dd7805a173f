/*
 * Shows one photo in a modal layer under the document's body and reports through `onClose` when it
 * should go. It holds no open state: the caller mounts it to open it and must unmount it on
 * `onClose`. Clicks, Escape and a downward swipe all end in that one callback.
 */
import { createPortal } from 'preact'
import { useRef } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { useEscape } from '../../../../kit/escape'
import { useFocusWithin } from '../../../../kit/focus'
import { CloseIcon } from '../../../../kit/icons'
import { useInertBehind } from '../../../../kit/inert'
import { isSwipeDismiss } from '../../../../kit/swipe'
import styles from './PhotoViewer.module.css'

type PhotoViewerProps = { url: string; alt: string; onClose: () => void }

/** One photo, as large as the window; any tap or a swipe down closes it. */
export function PhotoViewer(props: PhotoViewerProps) {
  return createPortal(<Viewer {...props} />, document.body)
}

/**
 * The close button has no handler of its own: its click bubbles to the dialog, as one on the photo
 * does. A second handler there would call `onClose` twice.
 */
function Viewer({ url, alt, onClose }: PhotoViewerProps) {
  const dialog = useRef<HTMLDivElement>(null)
  useInertBehind(dialog)
  useFocusWithin(dialog)
  useEscape(onClose)
  const swipe = useSwipeDown(onClose)
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape and the close button do the same.
    <div
      ref={dialog}
      class={styles.viewer}
      role="dialog"
      aria-modal="true"
      aria-label={translate('photo.open')}
      tabIndex={-1}
      onClick={onClose}
      {...swipe}
    >
      <img src={url} alt={alt} draggable={false} />
      <button
        type="button"
        class={classes(controls.glass, styles.close)}
        aria-label={translate('a11y.close')}
      >
        <CloseIcon />
      </button>
    </div>
  )
}

/** A finger that goes down rather than aside, far or quickly enough. */
function useSwipeDown(close: () => void) {
  // A ref, since a touch needs no new drawing. It is undefined while no swipe by a single finger
  // is under way.
  const start = useRef<{ x: number; y: number; at: number }>(undefined)
  return {
    onTouchStart({ touches: [touch, second], timeStamp }: TouchEvent) {
      // A second finger drops the start, so that pinching can't close the photo.
      start.current = touch && !second ? { x: touch.clientX, y: touch.clientY, at: timeStamp } : undefined
    },
    onTouchEnd({ changedTouches: [touch], timeStamp }: TouchEvent) {
      const from = start.current
      // Cleared before the checks, so that no later touch is measured from an old start.
      start.current = undefined
      if (!from || !touch) return
      const down = touch.clientY - from.y
      // From (100, 200) to (130, 320) is 120 down and 30 aside, which counts; to (300, 320) it is
      // 200 aside and doesn't. An upward move is negative and never passes.
      const isDown = down > Math.abs(touch.clientX - from.x)
      if (isDown && isSwipeDismiss(down, timeStamp - from.at)) close()
    },
  }
}
