/**
 * What is open on top of a screen owns an entry of the page's history, so that the system's back
 * gesture closes it. Overlays are the shell's full screens; everything above them is nested.
 */

import { useLayoutEffect, useState } from 'preact/hooks'
import { newUuid } from '../core/platform/app'
import { useRedraw } from '../core/platform/store'
import { useLatest } from './latest'

export type OverlayState = {
  /** The overlay that owns the entry, copied onto the nested entries above it. */
  overlay?: string
  /** Which opening of it; the page that opened it knows what it shows. Copied likewise. */
  opening?: string
  /** How many entries lie between this one and the page's own. */
  depth?: number
  nested?: string
}

type HandedOver = { id: string; depth: number }

/** A step back that the browser swallowed must not keep the app waiting. */
const LANDING_LIMIT_MS = 1000

const liveNestedIds = new Set<string>()
const handOverEntries: HandedOver[] = []
/** Called after each step in the history: the shell first, then the sheets in the order they opened. */
const landings = new Set<() => void>()
const waitingMoves: (() => void)[] = []
let openNestedCount = 0
let stepUnderWay: ReturnType<typeof setTimeout> | undefined

const entryNow = (): OverlayState => history.state ?? {}
const depthNow = () => entryNow().depth ?? 0

/** Nothing is open on top of the page itself. */
export const isPageFree = () => depthNow() === 0

if (typeof window !== 'undefined') {
  addEventListener('popstate', () => {
    endStep()
    for (const land of [...landings]) land()
    moveOn()
  })
}

function goBack(entries: number) {
  endStep()
  stepUnderWay = setTimeout(() => {
    endStep()
    moveOn()
  }, LANDING_LIMIT_MS)
  history.go(-Math.max(1, entries))
}

/**
 * The phone's own back button. Presses that a busy page hears all at once are one step: else a child who hammers on
 * the button would get past a locked story before it has its new entry.
 */
export function stepBack() {
  if (!stepUnderWay) goBack(1)
}

function endStep() {
  clearTimeout(stepUnderWay)
  stepUnderWay = undefined
}

/**
 * Runs a move once the history rests: a step back is carried out late, and what is pushed meanwhile
 * would be taken away in place of what was left. Answers how to call the move off.
 */
function whenAtRest(move: () => void): () => void {
  waitingMoves.push(move)
  moveOn()
  return () => {
    const at = waitingMoves.indexOf(move)
    if (at >= 0) waitingMoves.splice(at, 1)
  }
}

function moveOn() {
  while (!stepUnderWay) {
    const move = waitingMoves.shift()
    if (!move) return
    move()
  }
}

/** An overlay and what it shows: a story, a hero, nothing more than itself. */
export type OverlayScreen = { overlay: string }

/**
 * The shell's overlays, one at a time on the screen. Each entry of the history keeps what its overlay shows, so that
 * a step back leads to the story that was open there. Used once, by the shell.
 */
export function useOverlay<Screen extends OverlayScreen = OverlayScreen>() {
  const redraw = useRedraw()
  const [navigation] = useState(() => overlayNavigation<Screen>(redraw))
  useLayoutEffect(navigation.start, [navigation])
  const { open, close, home, swap, reset } = navigation
  return { current: navigation.current(), open, close, home, swap, reset }
}

function overlayNavigation<Screen extends OverlayScreen>(changed: () => void) {
  /** What was opened since the page loaded, by the entry's `opening`. */
  const screens = new Map<string, Screen>()
  let current: Screen | undefined
  /** Asked for, but still waiting for a step in the history. */
  let coming: Screen | undefined
  let nestedBelow = 0

  function show(screen: Screen | undefined) {
    if (screen === current) return
    current = screen
    changed()
  }

  /** Gives the screen an entry's state, for a new entry or in the place of the current one. */
  function entryFor(screen: Screen, depth: number): OverlayState {
    const opening = newUuid()
    screens.set(opening, screen)
    return { overlay: screen.overlay, opening, depth }
  }

  /** The overlay stays in its entry and shows something else. */
  function turnTo(screen: Screen) {
    const { opening } = entryNow()
    if (opening) screens.set(opening, screen)
    show(screen)
  }

  function land() {
    const { nested, overlay, opening = '' } = entryNow()
    // Its sheet is gone; nobody would see this step.
    if (nested && !liveNestedIds.has(nested)) return goBack(1)
    const screen = screens.get(opening)
    show(screen)
    // Left over from before the page was loaded again: there is nothing to show.
    if (overlay && !screen) goBack(1)
  }

  function reset() {
    const { nested, overlay } = entryNow()
    if (nested || overlay) history.replaceState(null, '')
    show(undefined)
  }

  return {
    current: () => current,
    start() {
      reset()
      landings.add(land)
      return () => landings.delete(land)
    },
    /** Opens an overlay; the one that is open already turns to what it is to show now. */
    open(screen: Screen) {
      coming = screen
      whenAtRest(() => {
        if (coming === screen) coming = undefined
        if (screen.overlay === current?.overlay) return turnTo(screen)
        if (!current) nestedBelow = openNestedCount
        history.pushState(entryFor(screen, depthNow() + 1), '')
        show(screen)
      })
    },
    /** Closes the overlay and the sheets that opened since. */
    close() {
      const asked = coming ?? current
      whenAtRest(() => {
        if (asked && asked === current) goBack(1 + openNestedCount - nestedBelow)
      })
    },
    /** Back to the page itself, whatever is open. */
    home() {
      whenAtRest(() => {
        if (depthNow() > 0) goBack(depthNow())
      })
    },
    /** Puts another overlay in the place of the current one. */
    swap(screen: Screen) {
      whenAtRest(() => {
        if (screen.overlay === current?.overlay) return turnTo(screen)
        const replace = () => {
          history.replaceState(entryFor(screen, depthNow()), '')
          show(screen)
        }
        const nested = openNestedCount - nestedBelow
        if (nested <= 0) return replace()
        goBack(nested)
        whenAtRest(replace)
      })
    },
    /** Forgets the overlay without a step in the history. */
    reset,
  }
}

/**
 * A sheet's own entry while `open` holds. Give the answered function to the sheet as `onClose`: it
 * steps back, and that step calls `onClose` here. An owner that stays open all the same, such as a
 * locked story, gets a new entry at once.
 */
export function useNestedBack(open: boolean, onClose: () => void): () => void {
  const latest = useLatest(onClose)
  const [entry] = useState(() => nestedEntry(() => latest.current()))
  // A sheet that takes another's place finds its entry only while both do this in the same turn.
  useLayoutEffect(() => (open ? entry.hold() : undefined), [open, entry])
  return entry.back
}

function nestedEntry(close: () => void) {
  let id = ''
  let depth = 0
  let isPushed = false
  let isLeaving = false
  let callOff = () => {}

  function push() {
    const left = handOverEntries.at(-1)
    if (left && entryNow().nested === left.id) {
      handOverEntries.pop()
      depth = left.depth
      history.replaceState({ ...entryNow(), nested: id, depth }, '')
    } else {
      depth = depthNow() + 1
      history.pushState({ ...entryNow(), nested: id, depth }, '')
    }
    isPushed = true
    isLeaving = false
    openNestedCount += 1
  }

  function land() {
    if (!isPushed || depthNow() >= depth) return
    isPushed = false
    openNestedCount -= 1
    close()
    queueMicrotask(() => {
      if (liveNestedIds.has(id) && !isPushed) callOff = whenAtRest(push)
    })
  }

  function release() {
    landings.delete(land)
    callOff()
    liveNestedIds.delete(id)
    if (!isPushed) return
    isPushed = false
    openNestedCount -= 1
    if (!isLeaving && entryNow().nested === id) handOver({ id, depth })
  }

  return {
    hold() {
      id = newUuid()
      liveNestedIds.add(id)
      landings.add(land)
      callOff = whenAtRest(push)
      return release
    },
    back() {
      if (!isPushed) return close()
      if (isLeaving) return
      isLeaving = true
      whenAtRest(() => {
        if (isPushed) goBack(depthNow() - depth + 1)
      })
    },
  }
}

/** Leaves the entry to a sheet that opens in the same turn; nobody's entry is then removed. */
function handOver(left: HandedOver) {
  handOverEntries.push(left)
  queueMicrotask(() => {
    const at = handOverEntries.indexOf(left)
    if (at < 0) return
    handOverEntries.splice(at, 1)
    whenAtRest(() => {
      if (entryNow().nested === left.id) goBack(1)
    })
  })
}
