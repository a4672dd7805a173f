/** What stands where a picture is still missing: always the same for the same story. */

import type { ComponentType } from 'preact'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import type { IconProps } from '../../../kit/Drawing'
import { MoonDrawing, PLACEHOLDER_ICONS } from '../../../kit/placeholderIcons'
import styles from './Cover.module.css'

/**
 * The order counts, as the hash picks by index: moving or adding an entry can give known stories
 * another colour. `PAPERS` is read with the same index and needs an entry for each patch.
 */
const PATCHES = ['lav', 'mint', 'peach', 'sun', 'sky'] as const
const NIGHTS = ['violet', 'blue', 'plum', 'teal'] as const
/** Drawing paper stays light at night. */
const PAPERS = [
  '#e9e4fc, #cfc4f6',
  '#d7f3e6, #b1e5cf',
  '#ffd3bd, #ffb693',
  '#fff1c6, #ffd56e',
  '#dff0fd, #b9dcf5',
]

const STARS = 16
const LARGE_ICON = 40
const MOON_SHARE = 0.42

type PlaceholderLook = {
  Icon: ComponentType<IconProps>
  backgroundImage: string
  /** The colour of the patch's thread. */
  thread: string
}

/**
 * The icon comes from the whole hash, the patch from the hash without its low four bits. For
 * 'first' that is 18615280 % 5 = 0, so 'lav'. Night wins over paper.
 */
export function placeholderLook(id: string, isNight = false, isPaper = false): PlaceholderLook {
  const hash = placeholderHash(id)
  const Icon = PLACEHOLDER_ICONS[hash % PLACEHOLDER_ICONS.length] ?? MoonDrawing
  const patch = (hash >>> 4) % PATCHES.length
  const name = PATCHES[patch] ?? 'lav'
  const thread = isNight ? 'var(--on-picture)' : `var(--${name})`
  if (isNight) {
    // Five patches share four nights, so patch 4 wraps round to 'violet' like patch 0.
    const night = NIGHTS[patch % NIGHTS.length]
    return {
      Icon,
      thread,
      backgroundImage: `${starDots(hash)}, linear-gradient(160deg, var(--night-${night}))`,
    }
  }
  const colours = isPaper ? PAPERS[patch] : `var(--grad-${name}-hi), var(--grad-${name}-lo)`
  return { Icon, thread, backgroundImage: `linear-gradient(160deg, ${colours})` }
}

/**
 * Goes by code point but adds just its first UTF-16 unit: '🦔' gives 7 * 31 + 55358 = 55575. `>>>
 * 0` keeps the result an unsigned 32-bit number, fit for use as an index.
 */
export function placeholderHash(id: string): number {
  let hash = 7
  for (const character of id) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0
  return hash
}

/** A sky of stars, as a list of background pictures. */
function starDots(seed: number, count = STARS): string {
  let state = seed || 1
  // Each draw moves `state` on and yields a number from 0 up to, but not including, 1. The same
  // seed thus gives the same sky, as long as the order of the draws below stays.
  const draw = () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
  const stars = Array.from({ length: count }, () => {
    const size = 0.6 + 1.1 * draw()
    const x = (100 * draw()).toFixed(1)
    // Stars keep to the upper 70 per cent.
    const y = (70 * draw()).toFixed(1)
    const alpha = (0.45 + 0.5 * draw()).toFixed(2)
    const colour = `rgb(255 255 255 / ${alpha})`
    return `radial-gradient(circle at ${x}% ${y}%, ${colour} ${size.toFixed(1)}px, transparent ${(size + 0.6).toFixed(1)}px)`
  })
  return stars.join(', ')
}

export function PlaceholderIcon(props: { Icon: ComponentType<IconProps>; night?: boolean; size?: number }) {
  const { Icon, night = false, size = LARGE_ICON } = props
  // No second moon beside a moon, and none on small icons. At size 40 the extra one measures 17.
  const hasMoon = night && size >= LARGE_ICON && Icon !== MoonDrawing
  return (
    <span class={classes(styles.icon, night ? styles.nightIcon : controls.sewn)}>
      <Icon size={size} />
      {hasMoon && <MoonDrawing class={styles.moon} size={Math.round(size * MOON_SHARE)} />}
    </span>
  )
}
