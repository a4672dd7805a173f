/*
 * Moves a star along a dense row of points as fingers pass over them. Pointer events are turned
 * into per cent of the button, follow() gives the step reached, and goTo() stores it, plays notes
 * on the way and ends the game at the last point. A plain click goes straight to the end, so the
 * game can also be done without tracing.
 */
import { useRef, useState } from 'preact/hooks'
import type { Point as Corner } from '../../../../../shared/stories/records'
import { classes } from '../../../../kit/classes'
import { tracePath } from '../../content/gameBoxes'
import { TRACE_SHAPES } from '../../content/playTables'
import { useFinger } from './finger'
import type { GameProps } from './game'
import game from './game.module.css'
import { type Point, pointerPercent, pointStyle } from './geometry'
import { BAR_NOTES } from './notes'
import { ObjectArt } from './ObjectArt'
import { TapMark } from './TapMark'
import styles from './Trace.module.css'
import { denseWay, follow, WAY_HEIGHT, WAY_WIDTH } from './tracing'

/** How many steps before the star the hint lies. */
const HINT_AHEAD = 6

/** A star that a finger leads along a road. */
export function Trace({ call, band, prop, layout, hint, tone, react, act }: GameProps) {
  // A single point is no way.
  const [way] = useState(() =>
    denseWay(layout?.path?.[1] ? layout.path : tracePath(TRACE_SHAPES[band][0] ?? 'line', prop)),
  )
  const [step, setStep] = useState(0)
  // The number of the last note reached, kept so that a note doesn't repeat at every small step.
  const sounded = useRef(0)
  const finger = useFinger()
  const end = way.length - 1
  const isDone = step >= end

  const goTo = (next: number) => {
    // After the end nothing may answer again, and a finger that hasn't got further must not cause
    // sounds.
    if (isDone || next === step) return
    setStep(next)
    if (next >= end) {
      tone(880, 0.45)
      react({ mood: 'joy', mark: 'heart' })
      return act(0)
    }
    // The road is cut into as many equal parts as there are notes. With an end of 20 and five
    // notes, step 3 gives 0 and is silent, step 4 gives 1 and plays the first. A jump over several
    // parts plays just the last one reached.
    const fifth = Math.floor((next / end) * BAR_NOTES.length)
    if (fifth > sounded.current) tone(BAR_NOTES[fifth - 1] ?? 0, 0.25)
    sounded.current = fifth
  }
  // One move can bring several events. Each continues from the step the one before it reached, and
  // the state is set once at the end.
  const lead = (fingers: readonly PointerEvent[], stage: HTMLElement) =>
    goTo(fingers.reduce((from, event) => follow(way, from, pointerPercent(event, stage)), step))

  return (
    <button
      type="button"
      class={classes(styles.trace, game.held)}
      aria-label={call}
      {...finger({
        press: (event) => lead([event], event.currentTarget),
        move: (fingers, { currentTarget }) => lead(fingers, currentTarget),
      })}
      onClick={() => goTo(end)}
    >
      <svg viewBox={`0 0 ${WAY_WIDTH} ${WAY_HEIGHT}`} aria-hidden="true">
        <polyline class={styles.road} points={way.join(' ')} data-prop={!isDone || undefined} />
        <polyline class={styles.done} points={way.slice(0, step + 1).join(' ')} />
        <circle class={styles.goal} cx={way[end]?.[0]} cy={way[end]?.[1]} r="8" />
      </svg>
      {!isDone && (
        <span class={styles.star} style={pointStyle(percentOf(way[step]))} data-prop>
          <ObjectArt item="star" />
        </span>
      )}
      {hint && !isDone && <TapMark at={percentOf(way[Math.min(end, step + HINT_AHEAD)])} />}
    </button>
  )
}

/**
 * Points of the road use the units of the svg, while the star and the hint are placed in per cent.
 * A missing point counts as the corner 0, 0.
 */
const percentOf = ([x, y]: Corner = [0, 0]): Point => ({
  x: (x / WAY_WIDTH) * 100,
  y: (y / WAY_HEIGHT) * 100,
})
