/**
 * What is open on top of a screen owns an entry of the page's history, so that the system's back
 * gesture closes it. Overlays are the shell's full screens (`overlay.ts`); everything above them is nested.
 */

import { useCallback, useLayoutEffect, useState } from 'preact/hooks'
import { newUuid } from '../core/platform/app'
import { useShowing } from '../core/platform/showing'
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

export const liveNestedIds = new Set<string>()
const handOverEntries: HandedOver[] = []
/** Called after each step in the history: the shell first, then the sheets in the order they opened. */
export const landings = new Set<() => void>()
const waitingMoves: (() => void)[] = []
export let openNestedCount = 0
let stepUnderWay: ReturnType<typeof setTimeout> | undefined

export const entryNow = (): OverlayState => history.state ?? {}
export const depthNow = () => entryNow().depth ?? 0

/** Nothing is open on top of the page itself. */
export const isPageFree = () => depthNow() === 0

if (typeof window !== 'undefined') {
  addEventListener('popstate', () => {
    endStep()
    for (const land of [...landings]) land()
    moveOn()
  })
}

export function goBack(entries: number) {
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
export function whenAtRest(move: () => void): () => void {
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

/**
 * A sheet's own entry while `open` holds. Give the answered function to the sheet as `onClose`: it
 * steps back, and that step calls `onClose` here. An owner that stays open all the same, such as a
 * locked story, gets a new entry at once. The function belongs to the opening that it was drawn
 * with: it closes no later one.
 */
export function useNestedBack(open: boolean, onClose: () => void): () => void {
  const latest = useLatest(onClose)
  const [entry] = useState(() => nestedEntry(() => latest.current()))
  // A sheet that takes another's place finds its entry only while both do this in the same turn.
  useLayoutEffect(() => (open ? entry.hold() : undefined), [open, entry])
  const showing = useShowing(open)
  return useCallback(() => {
    if (!(open && showing.aborted)) entry.back()
  }, [showing, entry])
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
