/*
 * Draws a round holder of a given size with the sound's icon in it, or a spinner while busy.
 */
import { classes } from '../../../kit/classes'
import { Spinner } from '../../../kit/Spinner'
import styles from './SoundBubble.module.css'
import { SoundIcon } from './SoundIcon'

/**
 * Also the limit for the icon: 20 from here up, 18 below.
 */
const LARGE_PX = 48

type SoundBubbleProps = { id: string; on?: boolean; busy?: boolean; size?: number }

/** A sound as a small moon, which shines while it plays. */
export const SoundBubble = ({ id, on, busy, size = LARGE_PX }: SoundBubbleProps) => (
  <span class={classes(styles.bubble, on && styles.on)} style={{ width: `${size}px`, height: `${size}px` }}>
    {busy ? <Spinner /> : <SoundIcon id={id} size={size >= LARGE_PX ? 20 : 18} />}
  </span>
)
