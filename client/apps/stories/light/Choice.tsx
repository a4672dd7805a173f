import styles from './Choice.module.css'

type ChoiceProps<Value> = {
  value: Value
  items: readonly (readonly [Value, string])[]
  onChange: (value: Value) => void
  /** The accessible name of the group. */
  label: string
}

/** A choice of two or three, all in view. */
export function Choice<Value extends string>({ value, items, onChange, label }: ChoiceProps<Value>) {
  return (
    <fieldset class={styles.choice} aria-label={label}>
      {items.map(([item, name]) => (
        <button key={item} type="button" aria-pressed={item === value} onClick={() => onChange(item)}>
          {name}
        </button>
      ))}
    </fieldset>
  )
}
