/** Pictures of sounds that the icon set has none for, in its grid and with its strokes. */

import { createLucideIcon } from 'lucide-preact'

/**
 * Makes an icon of a single path, so all strokes of a picture share one `d`. Pieces can be joined
 * by plain concatenation as long as each begins with an absolute `M`; the path data needs no
 * separator before it.
 */
const drawing = (name: string, d: string) => createLucideIcon(name, [['path', { d, key: name }]])

/**
 * Three keys in a frame from 13 down to 21, which leaves the upper half free for the moon, star or
 * cloud that is added.
 */
const PIANO = 'M4 13h16v8H4zM8 13v5M12 13v5M16 13v5'
/**
 * Shared by three pictures, which differ only in what is added around it.
 */
const DOLPHIN = 'M3 14c3-6 9-8 15-5l3-1-1 3c1 2 1 4 0 5-3-3-8-4-12-1l-2 4-1-4zM11 7l2-4 2 4'
/**
 * Four arcs of 5 units each, from 2 to 22 along the lower edge. `SeaBird` repeats them 5 units
 * higher as a second row.
 */
const WAVE = 'M2 21c2-2 3-2 5 0s3 2 5 0 3-2 5 0 3 2 5 0'
/**
 * One bird, ending at 14; `SeaBird` starts its second one there, 3 units higher.
 */
const GULL = 'M4 7c2-2 4-2 5 1 1-3 3-3 5-1'
/**
 * The bit ends at 22, exactly where `WallDrill` draws its wall. Moving one means moving the other.
 */
const DRILL = 'M2 7h11v6H2zM13 8h3v4h-3M16 10h6M5 13l-1 7h4l1-7'

/**
 * Lines of length .01 are dots, drawn by the round ends of the icon set's strokes; a length of
 * zero is less dependable. Full circles are written as two half arcs, because an arc that ends
 * where it starts draws nothing.
 */
export const SOUND_ICON_DRAWINGS = {
  Vacuum: drawing(
    'vacuum',
    'M12 7a7 7 0 1 0 0 14 7 7 0 1 0 0-14M12 3a1.5 1.5 0 1 0 0 3 1.5 1.5 0 1 0 0-3M12 17v.01',
  ),
  Dryer: drawing('dryer', 'M14 4H9a5 5 0 0 0 0 10h5l6-2V6zM8 14l1 7h4l-1-7M9 9h.01'),
  Dishwasher: drawing(
    'dishwasher',
    'M4 3h16v18H4zM4 8h16M8 5.5h.01M11 5.5h.01M12 11a3.5 3.5 0 1 0 0 7 3.5 3.5 0 1 0 0-7M12 14.5h.01',
  ),
  Hood: drawing('hood', 'M9 3h6v7l5 5v3H4v-3l5-5zM8 21v.01M12 21v.01M16 21v.01'),
  WindowRain: drawing('window-rain', 'M4 3h16v18H4zM12 3v18M4 12h16M8 6v2M16 6v2M8 15v2M16 15v2'),
  Whale: drawing(
    'whale',
    'M3 13c0 5 4 7 9 7 6 0 9-4 9-9M21 11c-2 0-3-1-3-3 2 0 3 1 3 3 0-2 1-3 2-3M3 13c4-4 10-3 13 1M7 14v.01M8 8V5M8 5c-1-2-3-2-4-1M8 5c1-2 3-2 4-1',
  ),
  Harp: drawing('harp', 'M6 21V5c4-4 6 2 12 0 1 7-4 13-12 16M9 5v14M12 6v10M15 7v5'),
  BearBox: drawing(
    'bear-box',
    'M4 14h16v7H4zM12 5a4 4 0 0 0-4 4c0 3 2 5 4 5s4-2 4-5a4 4 0 0 0-4-4M8.5 6a1.5 1.5 0 1 1 1-2M15.5 6a1.5 1.5 0 1 0-1-2M10.5 9h.01M13.5 9h.01M20 17h2v-2',
  ),
  PianoMoon: drawing('piano-moon', `${PIANO}M14 2a4 4 0 1 0 3 6 4 4 0 0 1-3-6`),
  PianoStar: drawing(
    'piano-star',
    `${PIANO}M12 2l1.2 2.8 2.8.2-2.2 2 .7 2.8L12 8.3 9.5 9.8l.7-2.8L8 5l2.8-.2z`,
  ),
  PianoCloud: drawing('piano-cloud', `${PIANO}M8 9a2.5 2.5 0 0 1 .5-5A4 4 0 0 1 16 5a2 2 0 0 1 0 4z`),
  GuitarRipple: drawing(
    'guitar-ripple',
    'M10 11c-2-1-4 0-4 2-3 0-4 2-3 5 1 2 4 4 6 2 1-1 1-2 2-3 2 0 3-2 1-4zM11 13l8-8M18 3l3 3M8 16h.01M17 13c2 1 2 4 0 6M20 11c3 3 3 7 0 10',
  ),
  Shush: drawing('shush', 'M12 3a9 9 0 1 0 0 18 9 9 0 1 0 0-18M9 9h.01M15 9h.01M12 11v8M9 14h6'),
  Whisper: drawing(
    'whisper',
    'M10 4c-4 0-7 3-7 7 0 3 1 5 3 6v4M10 4c3 0 4 2 4 5l2 3h-2v2c0 2-1 3-3 3M11 14h3M18 11h3M18 15l2 1M18 7l2-1',
  ),
  WallDrill: drawing('wall-drill', `${DRILL}M22 3v18`),
  HammerDrill: drawing('hammer-drill', `${DRILL}M18 5l1-2M20 15l1 2M16 15v2`),
  WallHammer: drawing('wall-hammer', 'M21 3v18M4 5h10v5H4zM8 10l-1 11h3l1-11M17 5l1-1M17 10l1 1'),
  Grinder: drawing(
    'grinder',
    'M2 8h11v5H2zM17 6a5 5 0 1 0 0 10 5 5 0 1 0 0-10M17 11h.01M12 18l-2 2M15 19l-1 2M5 13v4',
  ),
  SeaBird: drawing(
    'sea-bird',
    `${GULL}M14 4c2-1 4-1 5 1 1-2 2-2 3-1${WAVE}M2 16c2-2 3-2 5 0s3 2 5 0 3-2 5 0 3 2 5 0`,
  ),
  SeaSun: drawing('sea-sun', `M7 16a5 5 0 0 1 10 0M12 5v3M4 8l2 2M20 8l-2 2M2 16h2M20 16h2${WAVE}`),
  WarmWind: drawing(
    'warm-wind',
    'M3 12h12a3 3 0 1 0-3-3M3 16h15a2.5 2.5 0 1 1-2.5 2.5M3 20h6M6 3a3 3 0 1 0 0 6 3 3 0 1 0 0-6',
  ),
  FloatingChords: drawing(
    'floating-chords',
    'M7 18a2 2 0 1 1-2-2h2zV7l10-3v10a2 2 0 1 1-2-2h2M7 11l10-3M3 5c1-1 2-1 3 0M19 19c1-1 2-1 3 0',
  ),
  SparseKeys: drawing('sparse-keys', 'M3 6h18v12H3zM9 6v7M15 6v7M9 13v5M15 13v5M6 15v.01M18 15v.01'),
  DolphinOcean: drawing('dolphin-ocean', `${DOLPHIN}${WAVE}`),
  DolphinLagoon: drawing('dolphin-lagoon', `${DOLPHIN}M5 21h14M19 3a1.5 1.5 0 1 0 0 3 1.5 1.5 0 1 0 0-3`),
  DolphinUnderwater: drawing(
    'dolphin-underwater',
    `${DOLPHIN}M4 5v.01M7 3v.01M19 20v.01M15 21v.01M11 20v.01`,
  ),
}
