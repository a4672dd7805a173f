/*
 * Turns a finger's sideways travel into an angle and plays a note whenever the swing has gone far
 * enough. The angle is state, because it is drawn; what is needed between events stays in a ref,
 * which changes without a render. A press resets that record, moves update it, and the lift reads
 * it to tell a swing from a tap.
 */
import { useRef, useState } from 'preact/hooks'
import { clamp } from '../../../../core/platform/numbers'
import { classes } from '../../../../kit/classes'
import { useFinger } from './finger'
import game from './game.module.css'
import { boxStyle, squareIn } from './geometry'
import styles from './Instrument.module.css'
import { ObjectArt } from './ObjectArt'
import type { InstrumentProps } from './props'

const DEGREES_PER_PX = 0.7
const WIDEST = 38
/** It sounds anew after such a swing, and not too fast. */
const SWING_DEGREES = 10
const SWING_MS = 65
/** A tap tilts it to one side and to the other. */
const TILTS = [-23, 18] as const

/** A rattle sounds as it swings under the finger, and once for a tap. */
export function Rattle({ label, box, tone, isWanted, onSound }: InstrumentProps) {
  const [angle, setAngle] = useState(0)
  // soundAngle is the angle of the last sounding swing. soundAt outlives a press, so quick new
  // presses don't get round the time limit.
  const swing = useRef({ startX: 0, soundAngle: 0, soundAt: 0, sounds: 0, isShaken: false })
  const finger = useFinger()

  const sound = (at: number) => {
    swing.current.sounds += 1
    swing.current.soundAt = performance.now()
    onSound()
    const width = Math.abs(at)
    // A wider swing sounds higher and longer: 38 degrees give 1144 and 0.194, 18 degrees give 884
    // and 0.134.
    tone(650 + 13 * width, 0.08 + 0.003 * width)
  }
  const tap = () => {
    // The count of sounds picks the side, so the first tap tilts to -23 and the next to 18.
    const tilt = TILTS[swing.current.sounds % 2 === 1 ? 1 : 0]
    setAngle(tilt)
    sound(tilt)
  }
  const move = ({ clientX }: PointerEvent) => {
    const { startX, soundAngle, soundAt } = swing.current
    const next = clamp((clientX - startX) * DEGREES_PER_PX, -WIDEST, WIDEST)
    setAngle(next)
    // Both limits must be passed: 14 px make 9.8 degrees and stay silent, 15 px make 10.5 and may
    // sound. The angle is set before this, so the picture follows silent moves too.
    if (Math.abs(next - soundAngle) <= SWING_DEGREES || performance.now() - soundAt <= SWING_MS) return
    swing.current.soundAngle = next
    swing.current.isShaken = true
    sound(next)
  }
  return (
    <button
      type="button"
      class={classes(styles.toy, game.held)}
      data-toy="rattle"
      style={boxStyle(squareIn(box))}
      aria-label={label}
      data-prop={isWanted || undefined}
      {...finger({
        press({ clientX }) {
          Object.assign(swing.current, { startX: clientX, soundAngle: 0, isShaken: false })
        },
        move: (_, event) => move(event),
        lift: () => (swing.current.isShaken ? setAngle(0) : tap()),
        lose: () => setAngle(0),
      })}
      onClick={tap}
    >
      <span style={{ rotate: `${angle}deg` }}>
        <ObjectArt item="rattle" />
      </span>
    </button>
  )
}
