import type { ComponentChildren } from 'preact'
import { chooseByKey, tabStopOf } from './choiceKeys'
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
  const values = items.map(([item]) => item)
  const tabStop = tabStopOf(values, value)
  return (
    <div
      class={classes(styles.segmented, items.length > IN_A_PILL && styles.many, props.class)}
      role="tablist"
      aria-label={props.label}
      onKeyDown={chooseByKey}
    >
      {items.map(([item, label]) => (
        <button
          key={String(item)}
          type="button"
          role="tab"
          aria-selected={item === value}
          tabIndex={item === tabStop ? 0 : -1}
          onClick={() => onChange(item)}
        >
          {label}
        </button>
      ))}
    </div>
  )
}
