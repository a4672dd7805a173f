import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CloseIcon } from '../../../kit/icons'
import { useMediaQuery } from '../../../kit/mediaQuery'
import type { StepState } from './making'
import styles from './SketchSlot.module.css'
import { type Piece, SKETCHES, type Sketch } from './sketches'

/** How long a stroke takes, and how long the whole drawing is looked at. The styles hold the same measures. */
const STROKE_S = 0.75
const LOOKED_AT_S = 2.6
/** Neighbours begin their next drawing one after another. */
const APART_S = 0.6
const FAILURE_SIZE = 0.85
/** It is still there for a moment when the last stroke is done. */
const PENCIL_STAYS_S = 0.4
/** How far the pencil goes in a straight line. */
const WAY_STEP = 5

/** The box that is drawn in. */
const HEIGHT = 75
const BOX = `0 0 100 ${HEIGHT}`
const inHeight = (length: number) => (length / HEIGHT) * 100

export type SketchSlotProps = {
  state: StepState
  icon: typeof CloseIcon
  /** Of the icon, in px. */
  size: number
  /** The place among the scenes; -1 for the cover. */
  index: number
}

/** The place of a picture that isn't there yet: somebody draws in it. */
export const SketchSlot = (props: SketchSlotProps) =>
  props.state === 'now' ? <Drawings index={props.index} /> : <StillSlot {...props} />

/** A place where nobody draws: what will be there, or that it failed. */
export const StillSlot = ({ state, icon: Icon, size }: Omit<SketchSlotProps, 'index'>) => (
  <span class={classes(styles.still, state === 'now' && styles.busy)} aria-hidden="true">
    {state === 'fail' ? <CloseIcon size={size * FAILURE_SIZE} /> : <Icon size={size} />}
  </span>
)

/** One drawing after another, each from its first stroke on. */
function Drawings({ index }: { index: number }) {
  const [cycle, setCycle] = useState(0)
  const isCalm = useMediaQuery('(prefers-reduced-motion: reduce)')
  const sketch = SKETCHES[(index + 1 + cycle) % SKETCHES.length]
  const cycleS = (sketch?.strokes.length ?? 0) * STROKE_S + LOOKED_AT_S
  useEffect(() => {
    if (isCalm) return
    const cut = cycle === 0 ? ((index + 1) * APART_S) % cycleS : 0
    const timer = setTimeout(() => setCycle(cycle + 1), (cycleS - cut) * 1000)
    return () => clearTimeout(timer)
  }, [cycle, cycleS, index, isCalm])
  return sketch && <Strokes key={cycle} sketch={sketch} isCalm={isCalm} />
}

function Strokes({ sketch: { strokes, washes }, isCalm }: { sketch: Sketch; isCalm: boolean }) {
  const lines = useRef<SVGSVGElement>(null)
  const pencil = useRef<SVGSVGElement>(null)
  useLayoutEffect(() => {
    if (lines.current && !isCalm) pencil.current?.animate(...wayAlong(lines.current, strokes))
  }, [strokes, isCalm])
  return (
    <span class={styles.sketch} aria-hidden="true">
      {washes.map(({ hue, cx, cy, rx, ry }, index) => (
        <span
          key={hue}
          class={classes(styles.wash, controls[hue])}
          style={{
            '--index': index,
            left: `${cx - rx}%`,
            top: `${inHeight(cy - ry)}%`,
            width: `${2 * rx}%`,
            height: `${inHeight(2 * ry)}%`,
          }}
        />
      ))}
      <svg ref={lines} viewBox={BOX} aria-hidden="true">
        {strokes.map((pieces, stroke) =>
          pieces.map(({ d, share }, piece) => (
            <path
              key={d}
              class={styles.stroke}
              d={d}
              pathLength={1}
              style={{ '--from': stroke + sharesBefore(pieces, piece), '--share': share }}
            />
          )),
        )}
      </svg>
      <svg ref={pencil} class={styles.pencil} viewBox={BOX} aria-hidden="true">
        <Pencil />
      </svg>
    </span>
  )
}

const sharesBefore = (pieces: readonly Piece[], piece: number) =>
  pieces.slice(0, piece).reduce((sum, { share }) => sum + share, 0)

/**
 * The pencil's places on its way along all strokes, worked out once for each drawing: so it moves without the page's
 * help, which `offset-path` would need.
 */
function wayAlong(lines: SVGSVGElement, strokes: Sketch['strokes']): [Keyframe[], KeyframeAnimationOptions] {
  const lastingS = strokes.length * STROKE_S + PENCIL_STAYS_S
  const paths = [...lines.querySelectorAll('path')]
  const way = strokes.flatMap((pieces, stroke) =>
    pieces.flatMap(({ share }, piece) => {
      const path = paths.shift()
      if (!path) return []
      const length = path.getTotalLength()
      const steps = Math.ceil(length / WAY_STEP)
      return Array.from({ length: steps + 1 }, (_, step) => {
        const { x, y } = path.getPointAtLength((length * step) / steps)
        // The shares are rounded; together they may be a trifle more than the whole stroke.
        const done = stroke + Math.min(sharesBefore(pieces, piece) + (share * step) / steps, 1)
        return {
          offset: (done * STROKE_S) / lastingS,
          transform: `translate(${x}%, ${inHeight(y)}%)`,
          opacity: 1,
        }
      })
    }),
  )
  return [[...way, { ...way.at(-1), offset: 1 }], { duration: lastingS * 1000 }]
}

/** Its tip is the one light of the screen. */
const Pencil = () => (
  <g transform="rotate(40)">
    <circle class={styles.light} r="16" />
    <circle class={styles.light} r="11" />
    <circle class={styles.light} r="6" />
    <path class={styles.wood} d="M0 0l-4-9.5h8z" />
    <path class={styles.tip} d="M0 .8l-2.1-5.3h4.2z" />
    <path class={styles.paint} d="M-4-9.3l1.5 1.3L0-9.3l2.5 1.3L4-9.3V-29h-8z" />
    <path class={styles.end} d="M-4-28.8h8V-32c0-2.6-8-2.6-8 0z" />
  </g>
)
