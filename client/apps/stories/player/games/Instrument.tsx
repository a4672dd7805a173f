/*
 * Draws one toy as a button that sounds when it is pressed and moves for a moment. `Instrument`
 * leaves the rattle to `Rattle` and gives the other toys to `Struck`. There the place of the press
 * chooses a bar, `soundOf` turns toy and bar into tones, and `onSound` tells the caller of each
 * press.
 */
import { useRef } from 'preact/hooks'
import { clamp } from '../../../../core/platform/numbers'
import { classes } from '../../../../kit/classes'
import { usePress } from '../../../../kit/press'
import { prefersReducedMotion } from '../../media/viewMode'
import type { Tone } from './game'
import game from './game.module.css'
import { boxStyle, pointerPercent, squareIn } from './geometry'
import styles from './Instrument.module.css'
import { BAR_NOTES } from './notes'
import { gamePicture, ObjectArt } from './ObjectArt'
import type { InstrumentProps } from './props'
import { Rattle } from './Rattle'

/** A toy that a child makes music with: `drum`, `rattle`, `bell` or `xylophone`. */
export const Instrument = ({ item, ...props }: InstrumentProps & { item: string }) =>
  item === 'rattle' ? <Rattle {...props} /> : <Struck item={item} {...props} />

/** The bars of the xylophone lie between these parts of its picture, in per cent. */
const FIRST_BAR = 12
const BARS_WIDTH = 76

function Struck({ item, label, box, tone, isWanted, onSound }: InstrumentProps & { item: string }) {
  // Counts strikes for the keyboard's walk: 0, 1, 2, 3 and 4 give bars 0, 2, 4, 1 and 3, so the
  // five bars come before one repeats.
  const strikes = useRef(0)
  const press = usePress((event) => {
    const button = event.currentTarget
    const { x } = pointerPercent(event, button)
    // A keyboard has no place on the picture: it walks over the bars.
    const bar =
      event.type === 'click' ? (2 * strikes.current) % 5 : Math.floor(((x - FIRST_BAR) / BARS_WIDTH) * 5)
    strikes.current += 1
    onSound()
    // A press at x = 50 gives (50 - 12) / 76 * 5 = 2.5, so bar 2. Presses beside the bars fall
    // outside 0 to 4 and count for the nearest end bar.
    soundOf(item, clamp(bar, 0, 4), tone)
    if (!prefersReducedMotion()) button.firstElementChild?.animate(item === 'bell' ? SWING : DIP, 450)
  })
  return (
    <button
      type="button"
      class={classes(styles.toy, game.held)}
      data-toy={item}
      style={boxStyle(squareIn(box))}
      aria-label={label}
      data-prop={isWanted || undefined}
      {...press}
    >
      {item === 'xylophone' ? <img src={gamePicture(item)} alt="" /> : <ObjectArt item={item} />}
    </button>
  )
}

/**
 * Only the xylophone heeds `bar`. An item without a case of its own sounds like the drum, and the
 * bell is two tones an octave apart.
 */
function soundOf(item: string, bar: number, tone: Tone) {
  if (item === 'xylophone') return tone(BAR_NOTES[bar] ?? 0, 0.45)
  if (item !== 'bell') return tone(156, 0.15)
  tone(1175, 0.7)
  tone(2350, 0.35)
}

const SWING = { rotate: ['0deg', '13deg', '-10deg', '5deg', '0deg'] }
const DIP = { scale: ['1', '1.05 0.93', '0.98 1.03', '1'] }
