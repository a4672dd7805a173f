/** The light that fills the whole screen: two soft layers, moved and dimmed without a canvas. */

import { followVoice, type Live, lightLevel, type VoiceInLight } from './live'
import { approach, mix, runFrames, visibleChanges } from './motion'

export type ScreenLayers = { base: HTMLElement; glow: HTMLElement }

/** Opacities, px, and a scale. */
export type ScreenLook = { base: number; glow: number; x: number; y: number; scale: number }

/** What changes the colours by one step of 255: of the two opacities, the places in px, and the scale. */
const VISIBLE_STEPS = [0.004, 0.01, 2, 2, 0.005]

/** The base follows over some 700 ms, so that the room doesn't flicker with every syllable. */
const BASE_PACE_SECONDS = 0.23

/** Keeps the light moving until it is stopped. */
export function runScreenLight(layers: ScreenLayers, live: Live): () => void {
  const voiceAt = followVoice(live, 0.25)
  const isVisible = visibleChanges(VISIBLE_STEPS)
  // Goes on from what is shown; the frames ease it themselves, for less than a transition costs.
  let base = Number(getComputedStyle(layers.base).opacity)
  layers.base.style.transition = 'none'
  const stop = runFrames((now, seconds) => {
    const look = movingLook(lightLevel(live.current), voiceAt(now, seconds), now / 1000)
    base = approach(base, look.base, seconds, BASE_PACE_SECONDS)
    if (!isVisible([base, look.glow, look.x, look.y, look.scale])) return false
    show(layers, { ...look, base })
    return true
  })
  return () => {
    stop()
    layers.base.style.transition = ''
  }
}

export function showStillLight(layers: ScreenLayers, light: number) {
  show(layers, { base: 0.86 * light, glow: 0.28 * light, x: 0, y: 0, scale: 1 })
}

/** At rest the light breathes slowly; while the voice speaks it swells with it. */
export function movingLook(light: number, { env, pulse }: VoiceInLight, seconds: number): ScreenLook {
  const breath = 0.5 + 0.5 * Math.sin(1.05 * seconds)
  const sway = 0.35 + 0.65 * env
  return {
    base: light * mix(0.82 + 0.08 * breath, 0.72 + 0.28 * env, pulse),
    glow: light * mix(0.16 + 0.1 * breath, 0.2 + 0.72 * env, pulse),
    x: Math.sin(0.42 * seconds) * 8 * sway,
    y: Math.cos(0.35 * seconds) * 10 * sway,
    scale: mix(0.96 + 0.04 * breath, 0.88 + 0.26 * env, pulse),
  }
}

function show({ base, glow }: ScreenLayers, look: ScreenLook) {
  base.style.opacity = look.base.toFixed(3)
  glow.style.opacity = look.glow.toFixed(3)
  glow.style.transform = `translate(${look.x.toFixed(1)}px, ${look.y.toFixed(1)}px) scale(${look.scale.toFixed(3)})`
}
