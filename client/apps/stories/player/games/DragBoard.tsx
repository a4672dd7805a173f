/** Things that a child carries into places, or taps and then puts there. */

import type { ComponentChildren } from 'preact'
import { useRef, useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import styles from './DragBoard.module.css'
import game from './game.module.css'
import { boxCentre, boxStyle, type FullBox, inBox, type Point, pointerPercent } from './geometry'

/** A finger that moves less, in per cent of the stage's width, only taps. */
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

type Held = { index: number; pointer: number; from: Point; hasMoved: boolean }

export function DragBoard({ items, targets, onDrop }: DragBoardProps) {
  const board = useRef<HTMLDivElement>(null)
  const held = useRef<Held>(undefined)
  /** The click that ends a drag is none. */
  const wasDragged = useRef(false)
  const [heldIndex, setHeldIndex] = useState<number>()
  const [selected, setSelected] = useState<number>()

  const drop = (item: number, target: number) => {
    setSelected(undefined)
    onDrop(item, target)
  }

  const take = (event: PointerEvent, index: number) => {
    wasDragged.current = false
    if (held.current || event.button !== 0 || !board.current) return
    if (event.currentTarget instanceof Element) event.currentTarget.setPointerCapture(event.pointerId)
    held.current = {
      index,
      pointer: event.pointerId,
      from: pointerPercent(event, board.current),
      hasMoved: false,
    }
  }

  /** Follows the finger without drawing the game anew. */
  const carry = (event: PointerEvent & { currentTarget: HTMLElement }) => {
    const now = held.current
    if (now?.pointer !== event.pointerId || !board.current) return
    const at = pointerPercent(event, board.current)
    if (!now.hasMoved) {
      if (Math.hypot(at.x - now.from.x, ((at.y - now.from.y) * 2) / 3) < TAP_SLIP) return
      now.hasMoved = true
      setHeldIndex(now.index)
    }
    moveTo(event.currentTarget, at)
  }

  const letGo = (event: PointerEvent) => {
    const now = held.current
    if (now?.pointer !== event.pointerId || !board.current) return
    const at = pointerPercent(event, board.current)
    release()
    if (!now.hasMoved) return
    wasDragged.current = true
    const target = targetAt(at, targets)
    if (target !== undefined) drop(now.index, target)
  }

  const release = () => {
    held.current = undefined
    setHeldIndex(undefined)
  }
  const lose = (event: PointerEvent) => {
    if (held.current?.pointer === event.pointerId) release()
  }

  return (
    <div ref={board} class={styles.board}>
      {targets.map((target, index) => (
        <button
          // Places neither come nor go.
          key={`${index}`}
          type="button"
          class={classes(styles.target, selected !== undefined && styles.lit)}
          style={boxStyle(target.box)}
          aria-label={target.label}
          onClick={() => selected !== undefined && drop(selected, index)}
        >
          {target.children}
        </button>
      ))}
      {items.map((item, index) => {
        if (item.isGone) return null
        const isFree = !item.isOff && !item.placed
        const isHeld = heldIndex === index
        return (
          <button
            key={`${index}`}
            ref={(element) => {
              if (element && !isHeld) moveTo(element, item.placed ?? item.home)
            }}
            type="button"
            class={classes(styles.item, game.held, isHeld && styles.carried, item.class)}
            style={{ width: `${item.width}%`, height: item.height && `${item.height}%` }}
            aria-label={item.label}
            aria-pressed={selected === index}
            disabled={!isFree}
            data-prop={isFree || undefined}
            onPointerDown={(event) => take(event, index)}
            onPointerMove={carry}
            onPointerUp={letGo}
            onLostPointerCapture={lose}
            onContextMenu={(event) => event.preventDefault()}
            onClick={() => {
              if (!wasDragged.current) setSelected(index)
              wasDragged.current = false
            }}
          >
            {item.picture}
          </button>
        )
      })}
    </div>
  )
}

function moveTo(element: HTMLElement, { x, y }: Point) {
  element.style.setProperty('--x', `${x}`)
  element.style.setProperty('--y', `${y}`)
}

/** Of the places that a finger may have meant the nearest. */
function targetAt(point: Point, targets: readonly DragTarget[]): number | undefined {
  const distance = (box: FullBox) => {
    const centre = boxCentre(box)
    return Math.hypot(centre.x - point.x, centre.y - point.y)
  }
  const [nearest] = targets
    .flatMap(({ box, also }, target) => [box, also ?? box].map((box) => ({ box, target })))
    .filter(({ box }) => inBox(point, box))
    .sort((one, other) => distance(one.box) - distance(other.box))
  return nearest?.target
}
