/*
 * Draws a button for a hold that its owner keeps: the hold's handlers are spread onto the button,
 * and its `isHolding` switches the holding style on and off.
 */
import type { ComponentChildren } from 'preact'
import { classes } from './classes'
import styles from './HoldButton.module.css'
import type { Hold } from './hold'

type HoldButtonProps = { hold: Hold; label?: string; class?: string; children: ComponentChildren }

/** Shows how long it has still to be held. */
export const HoldButton = ({ hold, label, class: look, children }: HoldButtonProps) => (
  <button
    type="button"
    class={classes(styles.button, hold.isHolding && styles.holding, look)}
    aria-label={label}
    {...hold.handlers}
  >
    {children}
  </button>
)
