/*
 * Lays a full screen dialog over the app, with an optional cover behind its content and a back
 * button on top. The frame scrolls by itself, and its scroll position decides how the back button
 * looks. Closing is left to the owner: the button and the Escape key both call `onClose`.
 */
import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusWithin } from '../../../kit/focus'
import { BackIcon } from '../../../kit/icons'
import { useInertBehind } from '../../../kit/inert'
import { useLatest } from '../../../kit/latest'
import { Cover } from '../art/Cover'
import styles from './WorldFrame.module.css'

/** The back button leaves the picture when this share of the window has scrolled away. */
const LEFT_PICTURE = 0.3

type WorldFrameProps = { title: string; cover?: string; onClose: () => void; children: ComponentChildren }

/** A screen over the app that comes out of a picture and scrolls by itself. */
export function WorldFrame({ title, cover, onClose, children }: WorldFrameProps) {
  const screen = useRef<HTMLDivElement>(null)
  // Flips at a share of the window's height: in a window 800 pixels high it turns true beyond 240
  // and false again on the way back.
  const [hasMoved, setMoved] = useState(false)
  // The key listener is registered once, on mount. Going through this ref, it calls the newest
  // `onClose` and not the one from the first render.
  const latest = useLatest(onClose)
  useInertBehind(screen)
  useFocusWithin(screen)
  useEffect(() => {
    const typed = (event: KeyboardEvent) => {
      // An open sheet takes the key for itself.
      const isCovered = screen.current?.querySelector('[role=dialog]') != null
      // The query looks only at descendants, so the frame's own dialog role does not count as a
      // cover. A key press that another handler has already used up is left alone, so one Escape
      // does not close two layers.
      if (event.key === 'Escape' && !event.defaultPrevented && !isCovered) latest.current()
    }
    addEventListener('keydown', typed)
    return () => removeEventListener('keydown', typed)
  }, [])

  return (
    <div
      ref={screen}
      class={classes(styles.screen, hasMoved && styles.moved)}
      role="dialog"
      aria-modal="true"
      aria-label={title}
      tabIndex={-1}
      onScroll={({ currentTarget }) => setMoved(currentTarget.scrollTop > innerHeight * LEFT_PICTURE)}
    >
      {cover && (
        <div class={styles.sky}>
          <Cover id={title} art={cover} still eager />
        </div>
      )}
      <div class={styles.veil} />
      <button
        type="button"
        class={classes(controls.glass, styles.back, !cover && styles.plain)}
        aria-label={translate('a11y.back')}
        onClick={onClose}
      >
        <BackIcon />
      </button>
      <div class={classes(styles.content, !cover && styles.bare)}>{children}</div>
    </div>
  )
}
