/** What a hand does on the page: it fills, draws, rubs out, brings the page nearer, or peeks from the edge. */

import { platform } from '../../../core/platform/app'
import type { Store } from '../../../core/platform/store'
import { WHITE } from './colours'
import { drawBox, type PaintLayer, readBox } from './layer'
import type { Painting } from './painting'
import { type Box, cutPatch, type UndoPatch } from './pixels'
import { bounded, WHOLE_PAGE, type ZoomState, zoomed } from './zoom'

export const TOOLS = ['fill', 'pencil', 'marker', 'eraser'] as const
export type Tool = (typeof TOOLS)[number]

/**
 * Shares of the longer side of the sheet, so lines look alike at any resolution.
 */
const TOOL_WIDTH = { fill: 0, pencil: 0.007, marker: 0.03, eraser: 0.03 }
export const SIZE_STEPS = [0.5, 1, 1.8, 3]
/** A finger that moves less than this only taps. */
const TAP_PX = 12
const EDGE_PX = 16
/**
 * A press draws a line this short, whose round ends make a dot before the finger has moved.
 */
const DOT_PX = 0.01

/** The picture beneath is uncovered from one side up to a share of the page. */
export type PeekState = { side: 'left' | 'right' | 'all'; p: number }
/** Where the eraser is, in px of the window that the page is seen through. */
export type Ring = { x: number; y: number; size: number }

type StrokeState = {
  id: number
  /** The last point, on the sheet. */
  x: number
  y: number
  width: number
  tool: Tool
  /** Where it began, on the screen. */
  from: Point
  /**
   * Stays true once the finger has been far, even when it comes back to where it began.
   */
  isFar: boolean
  /**
   * The bounds of the points alone; strokePatch adds room for the width of the line.
   */
  left: number
  top: number
  right: number
  bottom: number
}
type Point = { x: number; y: number }

export type Desk = {
  /** The window that the page is seen through. */
  area: HTMLElement
  page: HTMLElement
  painting: Painting
  zoom: Store<ZoomState>
  /**
   * Asked at the moment of use, so a new tool or colour counts without following the hand anew.
   */
  held: () => { tool: Tool; size: number; colour: string; canPeek: boolean }
  onPeek: (peek?: PeekState) => void
  onRing: (ring?: Ring) => void
  /** A child begins to paint. */
  onTouch: () => void
}

/** Follows the fingers until it is stopped; a stroke under way then counts as finished. */
export function followHand(desk: Desk): () => void {
  const { area, page, painting, zoom, held, onPeek, onRing } = desk
  const { layer, sheet } = painting
  // In order of arrival. Setting a known finger again keeps its place, so the first two stay the
  // same pair during a pinch.
  const fingers = new Map<number, Point>()
  let stroke: StrokeState | undefined
  let tap: { id: number; from: Point } | undefined
  let peeking: { id: number; side: 'left' | 'right' } | undefined
  let pinch: { distance: number; middle: Point; zoom: ZoomState } | undefined
  /** Two fingers were down; until all have left, none of them paints. */
  let isGesture = false

  const onScreen = ({ clientX, clientY }: MouseEvent): Point => ({ x: clientX, y: clientY })
  const inArea = ({ x, y }: Point): Point => {
    const { left, top } = area.getBoundingClientRect()
    return { x: x - left, y: y - top }
  }
  // The page's rectangle already contains zoom and shift. With the page 500 px wide from 100, and
  // a sheet of 1000, a finger at 350 is at 500 on the sheet. Places outside are moved to the
  // border.
  function onSheet({ x, y }: Point): Point {
    const box = page.getBoundingClientRect()
    const along = (value: number, from: number, length: number, px: number) =>
      Math.min(px, Math.max(0, ((value - from) / length) * px))
    return { x: along(x, box.left, box.width, sheet.w), y: along(y, box.top, box.height, sheet.h) }
  }
  const setZoom = (next: ZoomState) => zoom.set(bounded(next, area.clientWidth, area.clientHeight))

  // The width is in px of the sheet, so it is scaled to what the zoomed page shows.
  function showRing(at: Point, width: number) {
    const share = page.getBoundingClientRect().width / sheet.w
    onRing({ ...inArea(at), size: width * share })
  }

  function peekTo({ x }: Point, side: 'left' | 'right') {
    const { left, right, width } = page.getBoundingClientRect()
    const share = (side === 'left' ? x - left : right - x) / width
    onPeek({ side, p: Math.min(1, Math.max(0, share)) })
  }

  function edgeOf({ x }: Point): 'left' | 'right' | undefined {
    const { left, right } = area.getBoundingClientRect()
    if (x - left <= EDGE_PX) return 'left'
    return right - x <= EDGE_PX ? 'right' : undefined
  }

  function begin(id: number, from: Point) {
    const { tool, size, colour } = held()
    const { x, y } = onSheet(from)
    // The middle step of a marker on a sheet of 1000 px is 0.03 × 1 × 1000 = 30 px.
    const width = TOOL_WIDTH[tool] * (SIZE_STEPS[size] ?? 1) * Math.max(sheet.w, sheet.h)
    stroke = { id, x, y, width, tool, from, isFar: false, left: x, top: y, right: x, bottom: y }
    const { context } = layer
    context.lineCap = 'round'
    context.lineJoin = 'round'
    context.lineWidth = width
    context.strokeStyle = tool === 'eraser' ? WHITE : colour
    // From here to the end of the stroke it is on the canvas only; the copy of the pixels stays as
    // it was, and that is what makes undoing and vanishing possible.
    painting.draws(true)
    drawLine(context, stroke, { x: x + DOT_PX, y })
    if (tool === 'eraser') showRing(from, width)
  }

  function drawOn(line: StrokeState, event: PointerEvent) {
    const at = onScreen(event)
    line.isFar ||= distance(at, line.from) >= TAP_PX
    // The browser may join several moves into one event; drawing them one by one keeps fast curves
    // round. Where there are none, the event itself is the move.
    const moves = event.getCoalescedEvents?.() ?? []
    for (const move of moves.length > 0 ? moves : [event]) {
      const next = onSheet(onScreen(move))
      // Draws from the last point, so the line may take over the new one only afterwards.
      drawLine(layer.context, line, next)
      Object.assign(line, next)
      line.left = Math.min(line.left, next.x)
      line.right = Math.max(line.right, next.x)
      line.top = Math.min(line.top, next.y)
      line.bottom = Math.max(line.bottom, next.y)
    }
    if (line.tool === 'eraser') showRing(at, line.width)
  }

  /** The stroke stays, with a way to undo it; or it vanishes. */
  function end(isKept: boolean) {
    // Taken out first, so that a second call finds no stroke and keeps nothing twice.
    const ended = stroke
    stroke = undefined
    painting.draws(false)
    onRing()
    if (!ended) return
    if (!isKept) strokePatch(ended, layer, true)
    else {
      // No patch means that the stroke had no area on the page, so there is no step to undo.
      const patch = strokePatch(ended, layer)
      if (patch) painting.did(patch)
    }
  }

  function pressed(event: PointerEvent) {
    if (event.button > 0 || painting.isResting()) return
    const at = onScreen(event)
    desk.onTouch()
    const side = held().canPeek && event.isPrimary && fingers.size === 0 ? edgeOf(at) : undefined
    // Moves keep coming even when the finger leaves the area.
    area.setPointerCapture(event.pointerId)
    // Android's own back gesture begins there.
    if (side && platform() !== 'android') {
      // A peeking finger isn't put among the fingers, so it can't become half of a pinch. A second
      // finger beside it isn't primary and paints nothing.
      peeking = { id: event.pointerId, side }
      return peekTo(at, side)
    }
    fingers.set(event.pointerId, at)
    const [one, two] = [...fingers.values()]
    if (one && two) {
      // The first finger has probably begun a stroke by now; it was the start of a zoom, so it
      // goes without a step to undo.
      end(false)
      tap = undefined
      isGesture = true
      // The state at the start is kept, and moved() reckons from it. Two fingers at the same place
      // would give a distance of 0 to divide by, hence the 1.
      pinch = { distance: distance(one, two) || 1, middle: inArea(middleOf(one, two)), zoom: zoom.get() }
      return
    }
    if (isGesture || !event.isPrimary) return
    // A fill waits for the finger to lift, as it may still become a pinch or wander off; the other
    // tools draw at once.
    if (held().tool === 'fill') tap = { id: event.pointerId, from: at }
    else begin(event.pointerId, at)
  }

  function moved(event: PointerEvent) {
    const at = onScreen(event)
    if (peeking?.id === event.pointerId) return peekTo(at, peeking.side)
    if (!fingers.has(event.pointerId)) return
    fingers.set(event.pointerId, at)
    const [one, two] = [...fingers.values()]
    if (pinch && one && two) {
      // Measured against the start, so small errors don't add up: from 100 px to 120 px, zoom 1
      // becomes 1.2.
      const scale = (pinch.zoom.s * distance(one, two)) / pinch.distance
      return setZoom(zoomed(pinch.zoom, scale, pinch.middle, inArea(middleOf(one, two))))
    }
    if (stroke?.id === event.pointerId) drawOn(stroke, event)
  }

  function lifted(event: PointerEvent) {
    const isCancelled = event.type === 'pointercancel'
    const at = onScreen(event)
    if (peeking?.id === event.pointerId) {
      peeking = undefined
      return onPeek()
    }
    // A finger whose press was ignored isn't known here, and its lifting does nothing.
    if (!fingers.delete(event.pointerId)) return
    // One finger may still be down. isGesture lasts until it has left too, so it can't paint in
    // the meantime.
    if (fingers.size < 2) pinch = undefined
    if (fingers.size === 0) isGesture = false

    if (stroke?.id === event.pointerId) {
      const isRubTap = stroke.tool === 'eraser' && !stroke.isFar
      // A tap with the eraser first loses its dot and then fills the part with white, so that one
      // undo takes back the whole tap.
      end(!isCancelled && !isRubTap)
      if (isRubTap && !isCancelled) fill(at, WHITE)
    }
    if (tap?.id === event.pointerId) {
      const { from } = tap
      tap = undefined
      if (!isCancelled && distance(at, from) < TAP_PX) fill(at, held().colour)
    }
  }

  function fill(at: Point, colour: string) {
    const { x, y } = onSheet(at)
    painting.fillAt(x, y, colour)
  }

  // Scrolling moves the page only when it is brought nearer. With ctrl the factor is exponential,
  // so turning back by the same amount gives the old zoom again.
  function turned(event: WheelEvent) {
    event.preventDefault()
    const { s, x, y } = zoom.get()
    // A pinch on a trackpad comes as a turned wheel.
    if (event.ctrlKey)
      setZoom(zoomed({ s, x, y }, s * Math.exp(-event.deltaY / 100), inArea(onScreen(event))))
    else if (s > 1) setZoom({ s, x: x - event.deltaX, y: y - event.deltaY })
  }

  // The shift was reckoned for the old size of the window, so a new size starts from the whole
  // page.
  const wholePage = () => zoom.set(WHOLE_PAGE)
  const stop = new AbortController()
  const { signal } = stop
  area.addEventListener('pointerdown', pressed, { signal })
  area.addEventListener('pointermove', moved, { signal })
  area.addEventListener('pointerup', lifted, { signal })
  area.addEventListener('pointercancel', lifted, { signal })
  // A long press isn't a wish for a menu here.
  area.addEventListener('contextmenu', (event) => event.preventDefault(), { signal })
  // Browsers may treat wheel listeners as passive, and then preventDefault would have no effect.
  area.addEventListener('wheel', turned, { signal, passive: false })
  addEventListener('resize', wholePage, { signal })
  return () => {
    stop.abort()
    end(true)
  }
}

function drawLine(context: CanvasRenderingContext2D, from: Point, to: Point) {
  // Without a new path the earlier pieces would be drawn over again with each move.
  context.beginPath()
  context.moveTo(from.x, from.y)
  context.lineTo(to.x, to.y)
  context.stroke()
}

/** What lay under a stroke; `putBack` takes the stroke away. */
function strokePatch(stroke: StrokeState, layer: PaintLayer, putBack = false): UndoPatch | undefined {
  // Half the width would reach the edge of the line; the whole leaves room for its soft rim. With
  // width 6, points from 20.4 to 80 give a box from 14 to 86.
  const pad = Math.ceil(stroke.width)
  const x = Math.max(0, Math.floor(stroke.left) - pad)
  const y = Math.max(0, Math.floor(stroke.top) - pad)
  const w = Math.min(layer.w, Math.ceil(stroke.right) + pad) - x
  const h = Math.min(layer.h, Math.ceil(stroke.bottom) + pad) - y
  if (w <= 0 || h <= 0) return undefined
  const box: Box = { x, y, w, h }
  if (putBack) {
    // The copy doesn't know the stroke yet, so drawing it over the box takes the stroke away.
    drawBox(layer, box)
    return undefined
  }
  // Must come before readBox: that brings the stroke into the copy, and the patch would then hold
  // the stroke instead of what lay beneath.
  const patch = cutPatch(layer, box)
  readBox(layer, box)
  return patch
}

const distance = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y)
const middleOf = (one: Point, other: Point) => ({ x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 })
