/** What stands on a cover that has no picture yet. */

import { Drawing, type IconProps } from './Drawing'

/**
 * `thin` stands after the spread, so it holds whatever the caller passes. The crescent is a wide
 * arc of radius 8.5 and a flatter return of 7.4 to the same point; the stars are strokes only 0.1
 * long.
 */
export const MoonDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M14.6 3.7a8.5 8.5 0 1 0 6.1 11.7A7.4 7.4 0 0 1 14.6 3.7z" />
    <path d="M18.6 5.5v.1M20.6 9.1v.1" />
  </Drawing>
)

/**
 * Not exported, so other modules reach it only through `PLACEHOLDER_ICONS`.
 */
const BoatDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M3.4 14.7h17.2c-.8 3-2.8 4.8-5.6 4.8H9c-2.8 0-4.8-1.8-5.6-4.8zM11.6 14.5V3.9c3.4 2 5.4 4.6 6 7.9-2 .6-4 .8-6 .7M11.6 7.4c-2.2 1-3.8 2.6-4.6 4.9 1.5.3 3 .4 4.6.2" />
  </Drawing>
)

/**
 * The two taller stems end inside the heads drawn by the second path, the left one at y = 8.7
 * where its head reaches down to 9.5. A head that moves needs its stem moved too.
 */
const ReedDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M9.6 20.7C9.7 15 9.5 11.4 9 8.7M15.3 20.7c-.2-3.4 0-6.3.7-8.7M4.6 20.7c.3-3-.1-5.6-1.1-7.9M20.4 20.7c-.4-1.9-.2-3.7.5-5.4" />
    <path d="M7.6 4.5c-.1-.9.4-1.5 1.1-1.6.7 0 1.2.5 1.3 1.3l.4 3.7c.1.9-.4 1.5-1.1 1.6-.7 0-1.2-.5-1.3-1.3zM15.7 7.7c.2-.9.8-1.3 1.5-1.2.7.2 1.1.8.9 1.7l-.7 3.2c-.2.9-.8 1.3-1.5 1.2-.7-.2-1.1-.8-.9-1.7z" />
  </Drawing>
)

const MushroomDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M3.7 12.4C4 7.3 7.5 4 12 4s8 3.3 8.3 8.4c0 .7-.5 1.1-1.2 1-4.7-.6-9.5-.6-14.2 0-.7.1-1.2-.3-1.2-1zM9.7 13.2c.2 2.4-.1 4.7-.7 7h6c-.6-2.3-.9-4.6-.7-7M8.5 9.3v.1M12.4 7.4v.1M15.7 9.9v.1" />
  </Drawing>
)

const OwlDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M5.6 4.3c1.6 1.2 3.6 1.7 6.4 1.7s4.8-.5 6.4-1.7c.9 1.9 1.2 4.3 1.2 7 0 5.3-3 9-7.6 9s-7.6-3.7-7.6-9c0-2.7.3-5.1 1.2-7z" />
    <path d="M7.2 10.3c.8 1.2 2.3 1.2 3.1 0M13.7 10.3c.8 1.2 2.3 1.2 3.1 0M11.2 13.2h1.6l-.8 1.3z" />
  </Drawing>
)

/**
 * The two curls of steam are one curve drawn twice, 4.3 apart.
 */
const CupDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M4.3 10h12.4c.2 5.6-2.3 9.2-6.2 9.2S4.1 15.6 4.3 10zM16.6 11.3c2.6-.6 4 .5 3.8 2.4-.2 1.8-2 2.9-4.7 2.6M8 7.2c-.9-1.2.9-1.9 0-3.3M12.3 7.2c-.9-1.2.9-1.9 0-3.3" />
  </Drawing>
)

/**
 * The back and the belly are separate strokes that share both ends: they start at (3, 12.7) and
 * meet again at (17.5, 13.3), where the back runs on into the tail. Moving either point means
 * changing both strokes, or the body gapes.
 */
const WhaleDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M3 12.7c0-3.6 3-6 7.3-6 4.7 0 7 3.1 7.2 6.6 1.9-.1 3.3-1.1 3.6-3-1.3.3-2.2-.2-2.7-1.5M3 12.7c.3 3.7 3.5 6 7.8 6 3.9 0 6.3-1.9 6.7-5.4M21.1 10.3c.5-1.1.3-2.1-.5-2.9M7.3 12v.1M3.4 14.5c2 .9 4 .9 5.9 0M10 6.6c-.1-1.3-.9-2.1-2.2-2.3M10 6.6c.1-1.3.9-2.1 2.2-2.3" />
  </Drawing>
)

/**
 * The walls are open at the top, where the roof overhangs them by 2 on each side. The door stands
 * on the floor line at y = 20.
 */
const HouseDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M5.6 11.6V20h12.8v-8.4M3.6 12.6L12 4.7l8.4 7.9M15.9 8.2V4.9h2v5.2M10.2 20v-4.3c0-1.1.8-1.8 1.8-1.8s1.8.7 1.8 1.8V20" />
  </Drawing>
)

export const CloudDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M7 18.3c-2.4 0-4-1.5-4-3.6 0-2 1.4-3.4 3.4-3.6.4-3 2.6-4.9 5.5-4.9 2.6 0 4.6 1.5 5.3 3.9 2.3.1 3.8 1.7 3.8 4s-1.7 4.2-4.2 4.2z" />
    <path d="M9.3 13.9c.6.8 1.6.8 2.2 0M13.5 13.9c.6.8 1.6.8 2.2 0" />
  </Drawing>
)

/**
 * The ring is made of two half turns, as a single arc can't return to its own start.
 */
const KeyDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M8 8.3a4 4 0 1 0 .1 8 4 4 0 0 0-.1-8zM11.9 12.3h8.7v3.1M17.1 12.3v2.4M7 12.3h.1" />
  </Drawing>
)

/**
 * The corners of the sail are used again: both spars run between opposite ones, and the tail hangs
 * from the lowest, (12.6, 16.4). A corner that moves has to move in those strokes as well.
 */
export const KiteDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M14.8 3.3l5.2 6.3-7.4 6.8-3.7-8zM14.8 3.3l-2.2 13.1M8.9 8.4L20 9.6M12.6 16.4c-1.5.1-2 1-1.6 2.1.4 1-.4 1.9-1.8 1.9-1.6 0-2.3-.9-3.9-.4" />
  </Drawing>
)

const FeatherDrawing = (props: IconProps) => (
  <Drawing {...props} thin>
    <path d="M4.2 20.3C8.5 14 12.3 9.9 17 6.7M6.6 17c-1-5.7 4.2-12 13.6-13.3-.3 8.4-5.2 13.6-11.6 12.8M11.3 11.8l4.5.2M8.7 14.6l4.2.5" />
  </Drawing>
)

/** In the order in which a seed chooses among them; a story keeps its drawing as long as this stands. */
export const PLACEHOLDER_ICONS = [
  MoonDrawing,
  BoatDrawing,
  ReedDrawing,
  MushroomDrawing,
  OwlDrawing,
  CupDrawing,
  WhaleDrawing,
  HouseDrawing,
  CloudDrawing,
  KeyDrawing,
  KiteDrawing,
  FeatherDrawing,
]
