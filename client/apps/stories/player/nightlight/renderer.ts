/** What draws the light on a canvas. */

import { CloudRenderer } from './clouds'
import { FlatOrbRenderer } from './flatOrb'
import type { CanvasMode, Renderer } from './frame'
import { OrbRenderer } from './orb'

/** Fails only when the page can't draw at all. The renderer may have put a fresh canvas in the given one's place. */
export function makeNightLightRenderer(canvas: HTMLCanvasElement, mode: CanvasMode): Renderer {
  if (mode === 'heroes') return CloudRenderer(canvas)
  try {
    return OrbRenderer(canvas)
  } catch {
    // A canvas that once had a WebGL context gives no other.
    const fresh = document.createElement('canvas')
    fresh.ariaHidden = canvas.ariaHidden
    canvas.replaceWith(fresh)
    return FlatOrbRenderer(fresh)
  }
}
