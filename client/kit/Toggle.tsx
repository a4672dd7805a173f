/*
 * Draws a labelled switch that keeps no state of its own.
 */
import type { ComponentChildren } from 'preact'
import styles from './Toggle.module.css'

type ToggleProps = {
  on: boolean
  label: ComponentChildren
  /**
   * Gets the opposite of `on`; the switch stays as it is until the owner passes that back.
   */
  onChange: (on: boolean) => void
  disabled?: boolean
}

/** A row with a switch at its end. */
export function Toggle({ on, label, onChange, disabled }: ToggleProps) {
  return (
    <button
      type="button"
      class={styles.toggle}
      role="switch"
      aria-checked={on}
      disabled={disabled}
      onClick={() => onChange(!on)}
    >
      <span>{label}</span>
    </button>
  )
}
