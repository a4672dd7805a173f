/** Turning pages by finger or mouse, and what moves when a page or a scene changes. */

import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useRef } from 'preact/hooks'
import { useRedraw } from '../../../../core/platform/store'
import { isCalmView, reducedMotionAtLoad } from '../../media/viewMode'
import type { Direction } from './place'
import { type Drag, swipeOf } from './swipe'

const LOCK_PX = 8
/**
 * Older samples fall out, so the speed of a flick is that of the last moves, not of the whole
 * drag.
 */
const SAMPLES = 5
/** How much of the finger's way the page follows, with and without a page to go to. */
const FOLLOW = 0.2
const STIFF_FOLLOW = 0.08

const TURN_MS = 340
const TURN_PX = 20
const TURN_EASE = 'cubic-bezier(0.2, 0.7, 0.2, 1)'
const EASE_BACK_MS = 220
const SCENE_MS = 520
/**
 * Longer than SCENE_MS, so that the old picture is still underneath until the new one has fully
 * faded in.
 */
const SCENE_KEPT_MS = 700

export type PageTurns = {
  handlers: {
    onTouchStart: (event: TouchEvent) => void
    onTouchMove: (event: TouchEvent) => void
    onTouchEnd: (event: TouchEvent) => void
    onTouchCancel: () => void
    onPointerDown: (event: PointerEvent) => void
    onPointerMove: (event: PointerEvent) => void
    onPointerUp: (event: PointerEvent) => void
    onPointerCancel: (event: PointerEvent) => void
  }
  /** The scenes whose pictures stay mounted. */
  near: (count: number) => number[]
  layerStyle: (scene: number) => { opacity: number; zIndex: number }
}

type Turning = {
  page: number
  pageCount: number
  scene: number
  isRtl: boolean
  turn: (direction: Direction) => void
  /** The sheet of text that follows the finger. */
  sheet: RefObject<HTMLElement | null>
  /** Holds one layer a scene, known by `data-scene`. */
  pictures: RefObject<HTMLElement | null>
}

export function usePageTurns(turning: Turning): PageTurns {
  const { near, layerStyle } = useSceneLayers(turning)
  usePageMotion(turning)
  return { handlers: useDrag(turning), near, layerStyle }
}

const isMotionAllowed = () => !reducedMotionAtLoad && !isCalmView()

function useDrag({ page, pageCount, isRtl, turn, sheet }: Turning): PageTurns['handlers'] {
  const running = useRef<Drag>(undefined)
  // The sign of the finger's way that leads to the next page: leftwards in a left-to-right book,
  // rightwards in a right-to-left one.
  const forward = isRtl ? 1 : -1

  const start = (x: number, y: number, isMouse: boolean) => {
    running.current = { x, y, isMouse, samples: [{ x, time: performance.now() }], width: 1 }
  }

  const follow = (drag: Drag, x: number) => {
    const way = x - drag.x
    const next = Math.sign(way) === forward ? page + 1 : page - 1
    const exists = next >= 0 && next < pageCount
    const style = sheet.current?.style
    if (!style) return
    style.transform = `translateX(${way * (exists ? FOLLOW : STIFF_FOLLOW)}px)`
    // With a 300 px sheet and a page to go to, a way of -100 moves the sheet by -20 px and fades
    // it to about 0.64; from 180 px on it stays at 0.35. With no page there, it moves by -8 px and
    // keeps its full opacity.
    style.opacity = exists ? String(1 - 0.65 * Math.min(1, Math.abs(way) / (0.6 * drag.width))) : ''
  }

  /** Answers whether the drag has just been found to go sideways. */
  const move = (x: number, y: number): boolean => {
    const drag = running.current
    if (!drag) return false
    drag.samples = [...drag.samples, { x, time: performance.now() }].slice(-SAMPLES)
    const [along, down] = [Math.abs(x - drag.x), Math.abs(y - drag.y)]
    const isNew = !drag.lock && Math.hypot(along, down) > LOCK_PX
    // Decided once, at the first move beyond LOCK_PX, and kept for the rest of the drag, so a
    // later bend neither starts nor stops the sheet following.
    if (isNew) drag.lock = along > down ? 'along' : 'down'
    const isAlong = drag.lock === 'along'
    // Measured once, when the lock falls, rather than on each move; the 1 keeps `follow` from
    // dividing by zero.
    if (isNew && isAlong) drag.width = sheet.current?.clientWidth || 1
    if (isAlong && isMotionAllowed()) follow(drag, x)
    return isNew && isAlong
  }

  // Without an `x` the drag is called off: no page turns and the sheet eases back. The drag is
  // cleared first, so a second call does nothing.
  const end = (x?: number, y = 0) => {
    const drag = running.current
    running.current = undefined
    if (!drag) return
    const side = x === undefined ? 0 : swipeOf(drag, x, y)
    const moved = sheet.current
    if (moved?.style.transform) {
      // Read before the styles are cleared, since the way back starts from these values; the empty
      // last keyframe stands for the sheet's own resting style.
      const { transform, opacity } = moved.style
      moved.style.transform = ''
      moved.style.opacity = ''
      if (side === 0) {
        moved.animate([{ transform, opacity: opacity || 1 }, {}], {
          duration: EASE_BACK_MS,
          easing: 'ease-out',
        })
      }
    }
    if (side !== 0) turn(side === forward ? 1 : -1)
  }

  const isMouse = (event: PointerEvent) => event.pointerType === 'mouse'

  return {
    onTouchStart(event) {
      const [touch] = event.touches
      // A second finger calls off the drag that the first one began.
      if (event.touches.length > 1 || !touch) end()
      else start(touch.clientX, touch.clientY, false)
    },
    onTouchMove({ touches: [touch] }) {
      if (touch) move(touch.clientX, touch.clientY)
    },
    onTouchEnd({ changedTouches: [touch] }) {
      // The lifted finger is no longer in `touches`, only in `changedTouches`.
      end(touch?.clientX, touch?.clientY)
    },
    onTouchCancel: () => end(),
    onPointerDown(event) {
      // Touches raise pointer events too; letting only the mouse through keeps a finger from being
      // handled twice.
      if (isMouse(event) && event.button === 0) start(event.clientX, event.clientY, true)
    },
    onPointerMove(event) {
      // `move` answers true once a drag, at the sideways lock, so a plain click is never captured
      // and text selected before the lock is dropped.
      if (!isMouse(event) || !move(event.clientX, event.clientY)) return
      if (event.currentTarget instanceof Element) event.currentTarget.setPointerCapture(event.pointerId)
      getSelection()?.removeAllRanges()
    },
    onPointerUp(event) {
      if (isMouse(event)) end(event.clientX, event.clientY)
    },
    onPointerCancel(event) {
      if (isMouse(event)) end()
    },
  }
}

/** The new page slides in from the side it came from; after a jump it only appears. */
function usePageMotion({ page, isRtl, sheet }: Turning) {
  const before = useRef(page)
  // A layout effect starts the animation before the browser paints, so the new page isn't seen at
  // rest first.
  useLayoutEffect(() => {
    const step = page - before.current
    before.current = page
    if (step === 0 || !isMotionAllowed()) return
    // From page 3 to 4 the sheet starts 20 px to the right, or to the left in a right-to-left
    // book; from 3 to 7 `side` is 0 and it only fades in.
    const side = Math.abs(step) > 1 ? 0 : step * (isRtl ? -1 : 1)
    sheet.current?.animate([{ opacity: 0, transform: `translateX(${side * TURN_PX}px)` }, {}], {
      duration: TURN_MS,
      easing: TURN_EASE,
    })
  }, [page])
}

function useSceneLayers({ scene, pictures }: Turning): Pick<PageTurns, 'near' | 'layerStyle'> {
  const redraw = useRedraw()
  const shown = useRef<{ scene: number; fading?: number }>({ scene })
  // Already in this drawing the old picture has to stay.
  if (shown.current.scene !== scene) shown.current = { scene, fading: shown.current.scene }
  const { fading } = shown.current

  useLayoutEffect(() => {
    if (fading === undefined || !isMotionAllowed()) return
    const layer = pictures.current?.querySelector(`[data-scene='${scene}']`)
    layer?.animate([{ opacity: 0 }, {}], { duration: SCENE_MS, easing: 'ease-in-out' })
  }, [scene])

  useEffect(() => {
    // Writing the ref draws nothing by itself, hence the redraw that lets the old layer go. A
    // scene change before then cancels this timer and starts another.
    if (shown.current.fading === undefined) return
    const timer = setTimeout(() => {
      shown.current = { scene }
      redraw()
    }, SCENE_KEPT_MS)
    return () => clearTimeout(timer)
  }, [scene])

  return {
    near(count) {
      // Coming from scene 0 to 4 of 6 gives 0, 3, 4 and 5; the set drops doubles, the filter
      // whatever lies outside the book.
      const wanted = new Set([scene - 1, scene, scene + 1, fading ?? scene])
      return [...wanted].filter((one) => one >= 0 && one < count).sort((one, other) => one - other)
    },
    // The old layer stays opaque below the new one, so the fade goes from picture to picture
    // without the background showing through.
    layerStyle: (one) => ({
      opacity: one === scene || one === fading ? 1 : 0,
      zIndex: one === scene ? 2 : one === fading ? 1 : 0,
    }),
  }
}
