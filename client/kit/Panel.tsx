/*
 * Renders a modal dialog at the end of the body, over whatever part of the tree opened it. The
 * layer fills the role of backdrop: Escape or a click on it calls `onClose`, and the owner must
 * then stop rendering the panel, which keeps no open state.
 */
import type { ComponentChildren } from 'preact'
import { createPortal } from 'preact'
import { useEffect, useRef } from 'preact/hooks'
import { useEscape } from './escape'
import { useFocusWithin } from './focus'
import { useInertBehind } from './inert'
import { useLatest } from './latest'
import styles from './Panel.module.css'

type PanelProps = { label: string; onClose: () => void; children: ComponentChildren }

/** A quick picker over everything else, without an entry in the history. */
export function Panel(props: PanelProps) {
  return createPortal(<Layer {...props} />, document.body)
}

function Layer({ label, onClose, children }: PanelProps) {
  const layer = useRef<HTMLDivElement>(null)
  const panel = useRef<HTMLDivElement>(null)
  // The click listener is added once, so it reads the newest `onClose` from here.
  const latest = useLatest(onClose)
  useInertBehind(layer)
  useFocusWithin(panel)
  useEscape(onClose)
  useEffect(() => {
    const element = layer.current
    const clicked = ({ target }: MouseEvent) => {
      // Clicks on the content bubble up with an inner target and don't count.
      if (target === element) latest.current()
    }
    element?.addEventListener('click', clicked)
    return () => element?.removeEventListener('click', clicked)
  }, [])
  return (
    <div ref={layer} class={styles.layer}>
      <div ref={panel} class={styles.panel} role="dialog" aria-modal="true" aria-label={label} tabIndex={-1}>
        <div class={styles.column}>{children}</div>
      </div>
    </div>
  )
}
