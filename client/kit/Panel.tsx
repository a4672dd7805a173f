import type { ComponentChildren } from 'preact'
import { createPortal } from 'preact'
import { useEffect, useRef } from 'preact/hooks'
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
  const latest = useLatest(onClose)
  useInertBehind(layer)
  useFocusWithin(panel)
  useEffect(() => {
    const element = layer.current
    const clicked = ({ target }: MouseEvent) => {
      if (target === element) latest.current()
    }
    // Taken before the sheet under the panel can hear it.
    const typed = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      event.stopImmediatePropagation()
      latest.current()
    }
    element?.addEventListener('click', clicked)
    addEventListener('keydown', typed, true)
    return () => {
      element?.removeEventListener('click', clicked)
      removeEventListener('keydown', typed, true)
    }
  }, [])
  return (
    <div ref={layer} class={styles.layer}>
      <div ref={panel} class={styles.panel} role="dialog" aria-modal="true" aria-label={label} tabIndex={-1}>
        <div class={styles.column}>{children}</div>
      </div>
    </div>
  )
}
