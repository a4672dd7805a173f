import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { isRtlDocument } from '../core/text/catalogue'
import { classes } from './classes'
import styles from './Segmented.module.css'

/** More than these take further lines, and corners that are less round. */
const IN_A_PILL = 4

type SegmentedProps<Value> = {
  value: Value
  items: readonly (readonly [Value, ComponentChildren])[]
  onChange: (value: Value) => void
  /** The accessible name of the whole choice. */
  label?: string
  class?: string
}

/** A choice of a few; the arrow keys move it. */
export function Segmented<Value extends string | number | boolean | null>(props: SegmentedProps<Value>) {
  const { value, items, onChange } = props
  const tabs = useRef<HTMLDivElement>(null)
  const current = Math.max(
    0,
    items.findIndex(([item]) => item === value),
  )

  function typed(event: KeyboardEvent) {
    const next = indexFor(event.key, current, items.length)
    const item = next === undefined ? undefined : items[next]
    if (next === undefined || !item) return
    event.preventDefault()
    onChange(item[0])
    const tab = tabs.current?.children[next]
    if (tab instanceof HTMLElement) tab.focus()
  }

  return (
    <div
      ref={tabs}
      class={classes(styles.segmented, items.length > IN_A_PILL && styles.many, props.class)}
      role="tablist"
      aria-label={props.label}
      onKeyDown={typed}
    >
      {items.map(([item, label], index) => (
        <button
          key={String(item)}
          type="button"
          role="tab"
          aria-selected={item === value}
          tabIndex={index === current ? 0 : -1}
          onClick={() => onChange(item)}
        >
          {label}
        </button>
      ))}
    </div>
  )
}

function indexFor(key: string, current: number, count: number): number | undefined {
  const [next, previous] = isRtlDocument() ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft']
  if (key === next) return (current + 1) % count
  if (key === previous) return (current - 1 + count) % count
  if (key === 'Home') return 0
  if (key === 'End') return count - 1
}
