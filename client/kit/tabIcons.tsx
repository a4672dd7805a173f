/** The icons of the tabs, which no linked page needs. Import them from `icons.tsx`. */

import { Drawing, type IconProps } from './Drawing'
import styles from './icons.module.css'

/**
 * As with the icons below, the caller's props go to `Drawing`, and only the shapes are given here.
 * SVG paints in order: the filled spot comes first and lies beneath the lines. The lower shape
 * mirrors itself about x = 12.
 */
export const StoriesIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path class={styles.spot} d="M12.9 1.5a4.1 4.1 0 1 0 3.5 6.1 3.5 3.5 0 0 1-3.5-6.1z" />
    <path d="M12 20.6c-2.3-1.7-5.3-2.3-8.6-2V9.7c3.3-.3 6.3.4 8.6 2 2.3-1.6 5.3-2.3 8.6-2v8.9c-3.3-.3-6.3.3-8.6 2zM12 11.7v8.6" />
  </Drawing>
)

/**
 * The lit shape begins at x = 7.4, where the first one ends, so the two share an edge. Move both
 * together.
 */
export const LibraryIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4.4 5.2c1-.3 2-.3 3 0v14.3h-3z" />
    <path class={styles.lit} d="M7.4 7.6c1.2-.3 2.4-.3 3.6 0v11.9H7.4z" />
    <path d="M12.9 8.2l3-1 4 11.6-3.1 1zM3.2 19.6h9.9" />
  </Drawing>
)

/**
 * The lit tip and the outline meet in the same point, 3.8 by 20.4; a change to one has to be made
 * to the other.
 */
export const ColorIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M14.7 4.3c.7-.7 1.8-.7 2.5 0l2.4 2.4c.7.7.7 1.8 0 2.5L9.4 19.4l-5.6 1 1-5.7zM12.4 6.6l4.9 4.9" />
    <path class={styles.lit} d="M4.3 17.6l2.1 2.2-2.6.6z" />
    <path d="M14.5 20.3c1.6.2 3.6-.1 5.3-1.4" />
  </Drawing>
)

/**
 * Three rounded bars stand on each other without a gap: they begin at y = 7.5, 10.9 and 14.9, each
 * where the one above ends. They widen downwards from 8.2 to 12.2 to 16.2.
 */
export const ToysIcon = (props: IconProps) => (
  <Drawing {...props}>
    <circle class={styles.lit} cx="12" cy="4.9" r="2.3" />
    <path d="M9.6 7.5h4.8c1 0 1.7.7 1.7 1.7s-.7 1.7-1.7 1.7H9.6c-1 0-1.7-.7-1.7-1.7s.7-1.7 1.7-1.7zM8 10.9h8c1.2 0 2.1.9 2.1 2s-.9 2-2.1 2H8c-1.2 0-2.1-.9-2.1-2s.9-2 2.1-2zM6.2 14.9h11.6c1.3 0 2.3 1 2.3 2.2s-1 2.3-2.3 2.3H6.2c-1.3 0-2.3-1-2.3-2.3s1-2.2 2.3-2.2z" />
  </Drawing>
)

/**
 * The last path is two strokes of 0.1. They enclose no area, so only the width of the line makes
 * them visible, as dots.
 */
export const WorldIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M2.8 20c2.4-3.9 5.5-5.9 9.2-5.9s6.8 2 9.2 5.9z" />
    <path d="M8 14.6V8.7l4-3.7 4 3.7v5.9M7 9.6l5-4.6 5 4.6" />
    <path class={styles.spot} d="M10.5 8.9h3v3.4h-3z" />
    <path d="M18.8 6.3v.1M5.1 5.5v.1" />
  </Drawing>
)

/**
 * The ring is made of two half arcs, because an SVG arc that ends where it starts draws nothing.
 */
export const SearchIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M10.7 4.3a6.3 6.3 0 1 0 .1 12.6 6.3 6.3 0 0 0-.1-12.6zM15.5 15.5l4.4 4.4" />
    <path d="M7.6 10.6c.1-1.7 1.3-3 2.9-3.2" />
  </Drawing>
)

/**
 * The lines stop 0.1 short of the circles: the upper circle reaches from 12.3 to 17.7, and its
 * line breaks off from 12.2 to 17.8. Whoever moves a circle must move the gap too.
 */
export const SettingsIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4 7.8h8.2M17.8 7.8H20M4 16.2h2.2M11.8 16.2H20" />
    <circle cx="15" cy="7.8" r="2.7" />
    <circle class={styles.lit} cx="9" cy="16.2" r="2.7" />
  </Drawing>
)

export const DownIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M5.8 9.2l6.2 6.1 6.2-6.1" />
  </Drawing>
)

/**
 * The eyes are strokes of 0.1, set 2.8 to either side of the middle at x = 12.
 */
export const ChildIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 5.9c4.2 0 7.2 2.9 7.2 6.9S16.2 20 12 20s-7.2-3.2-7.2-7.2 3-6.9 7.2-6.9z" />
    <path d="M12 5.9c-.7-1.5-.2-2.9 1.3-3.4M9.2 12.2v.1M14.8 12.2v.1M9.4 15.4c1.5 1.3 3.7 1.3 5.2 0" />
  </Drawing>
)

/**
 * The shoulders are an open path: no line closes them at the bottom.
 */
export const AdultIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 3.6c2.5 0 4.3 1.9 4.3 4.4s-1.8 4.5-4.3 4.5S7.7 10.5 7.7 8 9.5 3.6 12 3.6zM4.4 20.3c.5-3.7 3.5-5.8 7.6-5.8s7.1 2.1 7.6 5.8" />
  </Drawing>
)

export const PetIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M5 4.2c1.7.4 3 1.3 4 2.6 2-.5 4-.5 6 0 1-1.3 2.3-2.2 4-2.6.5 2 .5 3.9.1 5.6.7 1.3 1 2.6 1 3.8 0 4-3.6 6.6-8.1 6.6S3.9 17.6 3.9 13.6c0-1.2.3-2.5 1-3.8C4.5 8.1 4.5 6.2 5 4.2z" />
    <path d="M8.9 12.3v.1M15.1 12.3v.1M11.2 15.2h1.6L12 16z" />
  </Drawing>
)

/**
 * The ears are open at the foot, where they meet the top of the head at about y = 9.
 */
export const ToyIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M8.7 9.8C6.6 6.9 6.3 3.2 7.9 2.9c1.5-.3 2.8 2.7 3 6.1M13.1 9c.2-3.4 1.5-6.4 3-6.1 1.6.3 1.3 4-.8 6.9" />
    <path d="M12 8.9c4 0 6.9 2.4 6.9 5.9S16 20.9 12 20.9s-6.9-2.6-6.9-6.1S8 8.9 12 8.9z" />
    <path d="M9.4 14.3v.1M14.6 14.3v.1M11.3 16.6h1.4l-.7.8z" />
  </Drawing>
)

/**
 * The eyes stand 3.3 to either side of x = 12, which leaves 2.2 between them; the beak is 1.8 wide
 * and sits just below.
 */
export const TellerIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M5.6 4.3c1.6 1.2 3.6 1.7 6.4 1.7s4.8-.5 6.4-1.7c.9 1.9 1.2 4.3 1.2 7 0 5.3-3 9-7.6 9s-7.6-3.7-7.6-9c0-2.7.3-5.1 1.2-7z" />
    <circle class={styles.lit} cx="8.7" cy="10.6" r="2.2" />
    <circle class={styles.lit} cx="15.3" cy="10.6" r="2.2" />
    <path d="M11.1 13.7h1.8l-.9 1.5z" />
  </Drawing>
)

/**
 * The arc and the arrowhead are separate strokes that meet near 4.8 by 9.8. If one is moved alone,
 * the arrow comes apart.
 */
export const AgainIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M5.3 12.9a6.9 6.9 0 1 0 2.2-5.5L4.9 9.7M4.7 5.2l.1 4.6 4.6-.2" />
  </Drawing>
)

/**
 * The body is left open between x = 9.6 and 14.4, where the head closes it.
 */
export const PersonIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 3.4c2.1 0 3.6 1.5 3.6 3.6S14.1 10.7 12 10.7 8.4 9.1 8.4 7 9.9 3.4 12 3.4zM9.6 10.4c-1.7 2.6-2.8 5.6-3 9 0 .7.4 1.1 1 1.1h8.8c.6 0 1-.4 1-1.1-.2-3.4-1.3-6.4-3-9" />
  </Drawing>
)
