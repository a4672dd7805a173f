/*
 * Turns touches on a sheet's panel into one of two pulls: down, which may close the sheet, or
 * aside, which may bring in a neighbouring child. A touch that may become a pull is kept in one
 * record, and while there is none, moves are left to the browser. The first clear movement fixes
 * the direction for as long as the finger stays down. From then on the panel or its body follows
 * by inline styles, and the end of the touch reads the same record to close, to change the child
 * or to spring back.
 */
import { hapticPress, hapticTurn } from '../core/platform/device'
import { clamp } from '../core/platform/numbers'
import { isRtlDocument } from '../core/text/catalogue'
import { type KidSwitch, movesToKid } from './kids'
import { CARD_WINDOW } from './mediaQuery'

const DRAG_START_PX = 8
const DISMISS_PX = 80
/**
 * A short pull has to be quick. 30 px in 50 ms make 0.6 px/ms and close the sheet, 30 px in 100 ms
 * make 0.3 and don't. From 80 px on, time no longer matters.
 */
const FLICK_PX = 24
const FLICK_PX_PER_MS = 0.5
const FLING_PX_PER_MS = 0.3
const FLING_MS = { min: 120, max: 220 }
/**
 * A sideways pull is decided later than `DRAG_START_PX` and needs a clear slant: 10 px across and
 * 6 along will do (10 > 9), 10 across and 7 along won't (10 < 10.5).
 */
const AXIS_PX = 10
const AXIS_RATIO = 1.5
const SNAP_BACK_MS = 300
const SNAP_BACK = `${SNAP_BACK_MS}ms cubic-bezier(0.32, 0.72, 0, 1)`
const RUBBER = { limitPx: 28, share: 0.2 }

/** Whether a downward drag is far or quick enough to close what it moved. */
export const isSwipeDismiss = (dy: number, elapsedMs: number) =>
  dy >= DISMISS_PX || (dy >= FLICK_PX && elapsedMs > 0 && dy / elapsedMs >= FLICK_PX_PER_MS)

/** Whether something between a touch and the root is scrolled down, so that a drag should scroll it first. */
export function isScrolledInside(target: EventTarget | null, root: Element): boolean {
  let element = target instanceof Element ? target : null
  while (element) {
    // This is asked before the root test, so a panel that is itself scrolled down counts as well.
    if (element.scrollTop > 0) return true
    if (element === root) return false
    element = element.parentElement
  }
  return false
}

/**
 * These are functions because they are asked afresh during a touch: the listeners stay attached
 * while the answers change.
 */
type SheetSwipes = {
  /** Unsaved input: swipes do nothing. */
  isHeld: () => boolean
  close: () => void
  /**
   * With no answer there is nothing to the side, and only the downward pull is left.
   */
  kids: () => KidSwitch | undefined
}

/**
 * `x`, `y` and `startedAt` stay as the touch began. `dx`, `dy`, `velocity` and `movedAt` are those
 * of the latest pull. `vertical` and `horizontal` say which ways are open to this touch, `drag`
 * which one it took.
 */
type Gesture = {
  x: number
  y: number
  startedAt: number
  vertical: boolean
  horizontal: boolean
  drag?: 'down' | 'aside'
  dx: number
  dy: number
  velocity: number
  movedAt: number
  hasPressed: boolean
}

/** Lets a finger pull the panel down, and in kid mode its body to the side. Answers how to stop. */
export function followSwipes(dialog: HTMLElement, panel: HTMLElement, sheet: SheetSwipes): () => void {
  let gesture: Gesture | undefined

  function start(event: TouchEvent) {
    // A second finger must not leave the sheet hanging where the first one has pulled it.
    if (gesture?.drag) return
    // A second finger that comes before a direction is chosen ends the matter here: the record is
    // gone, and the check of `touches.length` makes no new one.
    gesture = undefined
    const [touch] = event.touches
    const { target } = event
    if (!touch || event.touches.length > 1 || sheet.isHeld() || !(target instanceof Element)) return
    // A slider or a `data-noswipe` part keeps its touches. Inside `data-noswipe="y"` only the
    // downward pull is barred, and the sideways one may still begin.
    const held = target.closest('[role="slider"], [data-noswipe]')
    if (held && !held.closest('[data-noswipe="y"]')) return
    // A dialog that lies inside this one gets its own touches, though they bubble up to this
    // panel.
    if (target.closest('[role="dialog"]') !== dialog) return
    const vertical = !held && !matchMedia(CARD_WINDOW).matches
    const horizontal =
      Boolean(sheet.kids()) && !target.closest('[data-swipe-x]') && !scrollsAside(target, panel)
    if (!vertical && !horizontal) return
    const startedAt = event.timeStamp
    const { clientX: x, clientY: y } = touch
    gesture = {
      x,
      y,
      startedAt,
      vertical,
      horizontal,
      dx: 0,
      dy: 0,
      velocity: 0,
      movedAt: startedAt,
      hasPressed: false,
    }
  }

  function move(event: TouchEvent) {
    const [touch] = event.touches
    const now = gesture
    if (!now || !touch) return
    const dx = touch.clientX - now.x
    const dy = touch.clientY - now.y
    now.drag ??= decide(now, dx, dy, event.target)
    // Until a direction is chosen the browser may still scroll. Afterwards it must not, or the
    // content would move along with the pull.
    if (now.drag) event.preventDefault()
    if (now.drag === 'down') pullDown(now, dy, event.timeStamp)
    if (now.drag === 'aside') pullAside(now, dx)
  }

  /** Which way the finger goes; the gesture is forgotten when it belongs to the content. */
  function decide(now: Gesture, dx: number, dy: number, target: EventTarget | null): Gesture['drag'] {
    const across = Math.abs(dx)
    const along = Math.abs(dy)
    if (across >= DRAG_START_PX && across > along) {
      // The order counts: first a touch that may not go aside is given up, then one under 10 px
      // waits for more movement, and only then does the slant decide.
      if (!now.horizontal) gesture = undefined
      else if (across < AXIS_PX && along < AXIS_PX) return undefined
      else if (across > AXIS_RATIO * along) return 'aside'
      else gesture = undefined
      return undefined
    }
    if (!now.vertical) {
      if (along >= DRAG_START_PX) gesture = undefined
      return undefined
    }
    if (dy < DRAG_START_PX) {
      // A way up is scrolling, so it is given up at once; a short way down waits for 8 px.
      if (dy < 0) gesture = undefined
      return undefined
    }
    if (!isScrolledInside(target, panel)) return 'down'
    gesture = undefined
  }

  function pullDown(now: Gesture, dy: number, at: number) {
    // The tick comes once in a gesture, even if the finger crosses the limit to and fro.
    if (dy >= DISMISS_PX && !now.hasPressed) {
      now.hasPressed = true
      hapticPress()
    }
    const elapsed = at - now.movedAt
    // Smoothed, so that one uneven event weighs less: from 0.3 px/ms, a step of 10 px in 10 ms
    // gives 0.4 × 0.3 + 0.6 × 1 = 0.72. Two events with the same time would divide by zero and
    // leave the speed as it was.
    if (elapsed > 0) now.velocity = 0.4 * now.velocity + (0.6 * (dy - now.dy)) / elapsed
    now.dy = dy
    now.movedAt = at
    panel.style.transition = 'none'
    panel.style.transform = `translateY(${Math.max(0, dy)}px)`
    dialog.style.transition = 'none'
    // The share of the panel that is still up: 100 px down on a panel 400 px high gives 75.0%.
    dialog.style.setProperty('--dim', `${(100 * clamp(1 - dy / panel.offsetHeight, 0, 1)).toFixed(1)}%`)
  }

  function pullAside(now: Gesture, dx: number) {
    now.dx = dx
    const kids = sheet.kids()
    // With a child on that side the body follows the finger. Without one it gives way a little: 50
    // px move it by 10, and from 140 px on it stays at 28.
    const shift =
      kids && kidAside(kids, dx) ? dx : Math.sign(dx) * Math.min(RUBBER.limitPx, RUBBER.share * Math.abs(dx))
    // The body pales as it moves, by its share of the panel's width but never below half: 90 px of
    // 360 give 0.75.
    for (const part of bodyOf(panel)) {
      part.style.transition = 'none'
      part.style.transform = `translateX(${shift}px)`
      part.style.opacity = String(1 - Math.min(0.5, Math.abs(shift) / panel.offsetWidth))
    }
  }

  function end(event: TouchEvent) {
    // The record is taken away first, so the next touch can start afresh whichever way this one
    // ends. A tap has no `drag` and leaves here.
    const ended = gesture
    gesture = undefined
    if (!ended?.drag) return
    const elapsed = event.timeStamp - ended.startedAt
    if (ended.drag === 'down') {
      if (!isSwipeDismiss(ended.dy, elapsed)) return snapBack()
      // `isSwipeDismiss` goes by the average of the whole gesture, this by the speed at the end: a
      // slow long pull closes the sheet without a fling. The duration has to be set before
      // `close`.
      if (ended.velocity >= FLING_PX_PER_MS) fling(ended)
      return sheet.close()
    }
    const kids = sheet.kids()
    const kid = kids && kidAside(kids, ended.dx)
    // The body goes back in any case, whether or not another child is chosen.
    settleBody(panel)
    if (!kid || event.type === 'touchcancel' || !movesToKid(ended.dx, elapsed)) return
    hapticTurn()
    kids.select(kid)
  }

  /** The rest of the way down at the finger's own pace. */
  function fling({ dy, velocity }: Gesture) {
    // For a panel of 400 px pulled down by 120, 300 px are left. At 1.5 px/ms that takes 200 ms;
    // at 0.3 it would take 1000 and is cut to 220. The speed is at least 0.3 here, so the division
    // holds.
    const rest = 1.05 * panel.offsetHeight - dy
    const ms = Math.round(clamp(rest / velocity, FLING_MS.min, FLING_MS.max))
    dialog.style.setProperty('--leave-sheet', `${ms}ms cubic-bezier(0.3, 0.3, 0.6, 1)`)
  }

  function snapBack() {
    panel.style.transition = `transform ${SNAP_BACK}`
    panel.style.transform = ''
    dialog.style.transition = `background-color ${SNAP_BACK}`
    dialog.style.removeProperty('--dim')
  }

  panel.addEventListener('touchstart', start, { passive: true })
  // `move` calls `preventDefault`, which a passive listener may not do. The others never call it
  // and needn't delay scrolling.
  panel.addEventListener('touchmove', move, { passive: false })
  panel.addEventListener('touchend', end, { passive: true })
  panel.addEventListener('touchcancel', end, { passive: true })
  return () => {
    panel.removeEventListener('touchstart', start)
    panel.removeEventListener('touchmove', move)
    panel.removeEventListener('touchend', end)
    panel.removeEventListener('touchcancel', end)
  }
}

/** The child that a drag to the side brings in, if there is one. */
function kidAside({ ids, current }: KidSwitch, dx: number): string | undefined {
  // A drag to the left brings the next child, in a document from right to left the one before.
  // Past either end the index finds nothing, and the answer is undefined.
  const step = (dx < 0 ? 1 : -1) * (isRtlDocument() ? -1 : 1)
  return ids[ids.indexOf(current) + step]
}

/**
 * Whether a part between the touch and the panel can itself scroll sideways. Content that is
 * merely wider, with its overflow hidden or visible, doesn't count.
 */
function scrollsAside(target: Element, panel: Element): boolean {
  let element: Element | null = target
  while (element) {
    const scrolls = element.scrollWidth > element.clientWidth
    if (scrolls && /auto|scroll/.test(getComputedStyle(element).overflowX)) return true
    if (element === panel) return false
    element = element.parentElement
  }
  return false
}

/** Everything in the panel but its head. */
const bodyOf = (panel: HTMLElement) =>
  [...panel.children].slice(1).filter((part): part is HTMLElement => part instanceof HTMLElement)

/**
 * Clearing the inline values lets the body glide back to its place. The transition is taken off
 * when it is over, so that it doesn't linger on later changes.
 */
function settleBody(panel: HTMLElement) {
  for (const part of bodyOf(panel)) {
    part.style.transition = `transform ${SNAP_BACK}, opacity ${SNAP_BACK}`
    part.style.transform = ''
    part.style.opacity = ''
    setTimeout(() => {
      part.style.transition = ''
    }, SNAP_BACK_MS)
  }
}
