/** How near the page is: its scale, and where its corner lies in the window that it is seen through. */

export const MOST_ZOOM = 6

export type ZoomState = { s: number; x: number; y: number }
type Point = { x: number; y: number }

export const WHOLE_PAGE: ZoomState = { s: 1, x: 0, y: 0 }

/** Keeps the window filled. */
export function bounded({ s, x, y }: ZoomState, width: number, height: number): ZoomState {
  const scale = Math.min(MOST_ZOOM, Math.max(1, s))
  if (scale === 1) return WHOLE_PAGE
  const between = (value: number, length: number) => Math.min(0, Math.max(length - scale * length, value))
  return { s: scale, x: between(x, width), y: between(y, height) }
}

/** Brings the page nearer, and what lay under one point under the other. */
export function zoomed(from: ZoomState, scale: number, before: Point, now: Point = before): ZoomState {
  const s = Math.min(MOST_ZOOM, Math.max(1, scale))
  return {
    s,
    x: now.x - ((before.x - from.x) * s) / from.s,
    y: now.y - ((before.y - from.y) * s) / from.s,
  }
}
