/** Things that a child carries into places, or taps and then puts there. */

import type { ComponentChildren } from 'preact'
import { useRef, useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import { usePress } from '../../../../kit/press'
import styles from './DragBoard.module.css'
import { useFinger } from './finger'
import game from './game.module.css'
import { boxCentre, boxStyle, type FullBox, inBox, type Point, pointerPercent } from './geometry'

/** A finger that moves less, in per cent of the stage, only taps. */
const TAP_SLIP = 1

export type DragItem = {
  picture: ComponentChildren
  label: string
  home: Point
  /** Where it was put; it stays there. */
  placed?: Point
  /** In per cent of the stage's width. */
  width: number
  /** In per cent of the stage's height; as high as wide when absent. */
  height?: number
  /** Can't be taken now. */
  isOff?: boolean
  /** Isn't drawn. */
  isGone?: boolean
  class?: string
}

export type DragTarget = {
  box: FullBox
  /** Belongs to the place, though it lies beside it. */
  also?: FullBox
  label: string
  children?: ComponentChildren
}

type DragBoardProps = {
  items: readonly DragItem[]
  targets: readonly DragTarget[]
  /** A thing was let go on a place. Unless it is then `placed`, it glides home. */
  onDrop: (item: number, target: number) => void
}

export function DragBoard({ items, targets, onDrop }: DragBoardProps) {
  const board = useRef<HTMLDivElement>(null)
  const start = useRef<Point>({ x: 0, y: 0 })
  const [carried, setCarried] = useState<number>()
  const [selected, setSelected] = useState<number>()
  const finger = useFinger()

  const underFinger = (event: PointerEvent): Point =>
    board.current ? pointerPercent(event, board.current) : start.current

  const drop = (item: number, target: number) => {
    setSelected(undefined)
    onDrop(item, target)
  }
  const carrying = (item: number) =>
    finger({
      press(event) {
        start.current = underFinger(event)
      },
      /** The thing follows the finger without a new drawing. */
      move(_, event) {
        const at = underFinger(event)
        if (carried !== item) {
          if (distance(at, start.current) < TAP_SLIP) return
          setCarried(item)
          setSelected(undefined)
        }
        moveTo(event.currentTarget, at)
      },
      lift(event) {
        setCarried(undefined)
        if (carried !== item) return setSelected(item)
        const target = targetAt(underFinger(event), targets)
        if (target !== undefined) drop(item, target)
      },
      lose: () => setCarried(undefined),
    })

  return (
    <div ref={board} class={styles.board}>
      {items.map((item, index) => {
        if (item.isGone) return null
        const isFree = !item.isOff && !item.placed
        const isCarried = carried === index
        return (
          <button
            // Things and places keep their order.
            key={`${index}`}
            ref={(element) => {
              if (element && !isCarried) moveTo(element, item.placed ?? item.home)
            }}
            type="button"
            class={classes(styles.item, game.held, isCarried && styles.carried, item.class)}
            style={{ width: `${item.width}%`, height: item.height && `${item.height}%` }}
            aria-label={item.label}
            aria-pressed={selected === index}
            disabled={!isFree}
            data-prop={isFree || undefined}
            {...carrying(index)}
            onClick={() => setSelected(index)}
          >
            {item.picture}
          </button>
        )
      })}
      {targets.map((target, index) => (
        <Place
          key={`${index}`}
          {...target}
          isLit={selected !== undefined}
          onPress={() => {
            if (selected !== undefined) drop(selected, index)
          }}
        />
      ))}
    </div>
  )
}

type PlaceProps = DragTarget & { isLit: boolean; onPress: () => void }

const Place = ({ box, label, children, isLit, onPress }: PlaceProps) => (
  <button
    type="button"
    class={classes(styles.target, isLit && styles.lit)}
    style={boxStyle(box)}
    aria-label={label}
    data-place
    {...usePress(onPress)}
  >
    {children}
  </button>
)

function moveTo(element: HTMLElement, { x, y }: Point) {
  element.style.setProperty('--x', `${x}`)
  element.style.setProperty('--y', `${y}`)
}

const distance = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y)

/** Of the places that a finger may have meant the nearest. */
function targetAt(point: Point, targets: readonly DragTarget[]): number | undefined {
  const [nearest] = targets
    .flatMap(({ box, also }, target) => [box, also ?? box].map((box) => ({ box, target })))
    .filter(({ box }) => inBox(point, box))
    .sort((one, other) => distance(point, boxCentre(one.box)) - distance(point, boxCentre(other.box)))
  return nearest?.target
}
