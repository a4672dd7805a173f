import type { ComponentChildren } from 'preact'
import { classes } from './classes'
import styles from './icons.module.css'

export type IconProps = {
  class?: string
  /** A length, or a number of px; absent, the icon is one and a half times as large as the text around it. */
  size?: number | string
  /** Lights the icon's one spot: for what is chosen or on. */
  lit?: boolean
}

/** The ground of every drawn icon: it takes the colour of the text and is silent to screen readers. */
export function Drawing(
  props: IconProps & { thin?: boolean; isDirected?: boolean; children: ComponentChildren },
) {
  const size = typeof props.size === 'number' ? `${props.size}px` : props.size
  return (
    <svg
      class={classes(
        styles.icon,
        props.lit && styles.on,
        props.thin && styles.thin,
        props.isDirected && styles.directed,
        props.class,
      )}
      viewBox="0 0 24 24"
      style={size ? { width: size, height: size } : undefined}
      aria-hidden="true"
    >
      {props.children}
    </svg>
  )
}
