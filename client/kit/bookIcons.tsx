/** The icons of an open book. Import them from `moreIcons.tsx`. */

import { Drawing, type IconProps } from './Drawing'
import styles from './icons.module.css'

/**
 * The props are spread first, so the `isDirected` set here wins over one that a caller passes. No
 * other icon below sets it.
 */
export const PrevIcon = (props: IconProps) => (
  <Drawing {...props} isDirected>
    <path d="M14.6 5.2L8 12l6.6 6.8" />
  </Drawing>
)

/**
 * The spiral comes after the lit circle because SVG paints in document order: put before it, a
 * filled circle would cover it.
 */
export const SnailIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M3.2 18.9c4.4.3 8.7.3 13 0 2.7-.2 4.3-1.8 4.3-4.3v-4.2M20.5 10.4l1.4-3.2M20.3 10.4l-2-2.9" />
    <circle class={styles.lit} cx="9.9" cy="12.2" r="5.8" />
    <path d="M12.7 12.7a2.8 2.7 0 1 0-3 2.3" />
  </Drawing>
)

export const LampIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path
      class={styles.lit}
      d="M3.9 12.3c.3-5 3.7-8.3 8.1-8.3s7.8 3.3 8.1 8.3c0 .6-.4 1-1 1H4.9c-.6 0-1-.4-1-1z"
    />
    <path d="M9.9 13.3l-.8 6.7h5.8l-.8-6.7M8.4 9.5v.1M12.2 7.9v.1M15.4 10.1v.1" />
  </Drawing>
)

export const HowIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M3.6 18.4L7.9 7l4.4 11.4M5.1 14.7h5.7" />
    <path d="M15 9.2h5.4M15 13.8h5.4M15 18.4h3" />
  </Drawing>
)

/**
 * Both waves are centred on y 12, like the horn: 9 to 15 and 6.4 to 17.6.
 */
export const SayIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4.2 9.7v4.6h3l4.6 3.9V5.8L7.2 9.7z" />
    <path d="M15.3 9c1.5 1.7 1.5 4.3 0 6M18.1 6.4c2.9 3.2 2.9 8 0 11.2" />
  </Drawing>
)

/**
 * The rim takes two arcs, since an SVG arc that ends where it starts draws nothing. The parallels
 * lie 2.4 from the centre, where a circle of radius 8.2 reaches about 7.8 to each side: hence 4.2
 * to 19.8.
 */
export const GlobeIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 3.8a8.2 8.2 0 1 0 .1 16.4A8.2 8.2 0 0 0 12 3.8zM4.2 9.6h15.6M4.2 14.4h15.6M12 3.8c-4.2 4.8-4.2 11.6 0 16.4 4.2-4.8 4.2-11.6 0-16.4" />
  </Drawing>
)

export const ShareIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 14.8V3.9M7.8 7.8L12 3.7l4.2 4.1M6.2 11.6c-.9 0-1.5.6-1.5 1.5v5.5c0 .9.6 1.5 1.5 1.5h11.6c.9 0 1.5-.6 1.5-1.5v-5.5c0-.9-.6-1.5-1.5-1.5" />
  </Drawing>
)

/**
 * The keyhole is a path of its own, so that it alone takes the `lit` class.
 */
export const LockIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M6.4 10.6h11.2c.9 0 1.5.6 1.5 1.5v6.5c0 .9-.6 1.5-1.5 1.5H6.4c-.9 0-1.5-.6-1.5-1.5v-6.5c0-.9.6-1.5 1.5-1.5zM8.3 10.6V7.8c0-2.3 1.5-4 3.7-4s3.7 1.7 3.7 4v2.8" />
    <path class={styles.lit} d="M12 13.4a1.5 1.5 0 1 0 .1 3 1.5 1.5 0 0 0-.1-3z" />
  </Drawing>
)

export const ReadIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 19.6c-2.3-1.7-5.3-2.3-8.6-2V6.2c3.3-.3 6.3.4 8.6 2.1 2.3-1.7 5.3-2.4 8.6-2.1v11.4c-3.3-.3-6.3.3-8.6 2zM12 8.3v11" />
    <path d="M6.3 9.6c1.1.1 2.1.3 3 .7M17.7 9.6c-1.1.1-2.1.3-3 .7" />
  </Drawing>
)

export const NotesIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path
      class={styles.solid}
      d="M8.3 5.7c0-.7.4-1.2 1.1-1.3l9-1.7c1-.2 1.8.5 1.8 1.5v11.5c0 1.8-1.4 3.1-3.3 3.1-1.7 0-2.9-1-2.9-2.5 0-1.7 1.4-2.9 3.2-2.9.4 0 .7 0 1 .1V8.3l-7.9 1.5v8.6c0 1.8-1.4 3.1-3.3 3.1-1.7 0-2.9-1-2.9-2.5 0-1.7 1.4-2.9 3.2-2.9.4 0 .7 0 1 .1z"
    />
  </Drawing>
)

export const SunIcon = (props: IconProps) => (
  <Drawing {...props}>
    <circle cx="12" cy="12" r="4.1" />
    <path d="M12 3.2v2M12 18.8v2M3.2 12h2M18.8 12h2M5.8 5.9l1.4 1.4M16.8 16.8l1.4 1.4M5.8 18.2l1.4-1.4M16.8 7.2l1.4-1.4" />
  </Drawing>
)

/**
 * The crescent is two arcs between the same two points: the long way round with radius 8, then
 * back with radius 6.6.
 */
export const MoonIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M19.4 14.6a8 8 0 1 1-9.9-10.1 6.6 6.6 0 0 0 9.9 10.1z" />
  </Drawing>
)
