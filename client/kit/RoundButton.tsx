import type { ComponentChildren } from 'preact'
import { classes } from './classes'
import controls from './controls.module.css'

type RoundButtonProps = {
  /** The accessible name. */
  name: string
  /** Absent, the button can't be pressed. */
  onClick?: () => void
  class?: string
  /** The icon. */
  children: ComponentChildren
}

/** A round button that lies on a sheet. */
export const RoundButton = ({ name, onClick, class: look, children }: RoundButtonProps) => (
  <button
    type="button"
    class={classes(controls.round, controls.deep, look)}
    aria-label={name}
    disabled={!onClick}
    onClick={onClick}
  >
    {children}
  </button>
)
