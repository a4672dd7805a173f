/** The picture of the light: it moves by itself, without the dialog being drawn again. */

import { useEffect, useRef } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import { useLatest } from '../../../../kit/latest'
import { prefersReducedMotion } from '../../media/viewMode'
import { runCanvasLight } from './canvasLight'
import type { CanvasMode } from './frame'
import styles from './LightPicture.module.css'
import { type Live, type LiveLight, lightLevel } from './live'
import { runScreenLight, showStillLight } from './screenLight'

export function LightPicture({ light }: { light: LiveLight }) {
  // Running effects read the light through this ref, so a new brightness need not restart them.
  const live = useLatest(light)
  const { mode } = light
  // The key makes a change between the two canvas modes mount a new picture with an empty ground.
  return mode === 'screen' ? (
    <ScreenPicture live={live} />
  ) : (
    <CanvasPicture key={mode} mode={mode} live={live} />
  )
}

function ScreenPicture({ live }: { live: Live }) {
  const base = useRef<HTMLDivElement>(null)
  const glow = useRef<HTMLDivElement>(null)
  const { tone, isOut, pulse } = live.current
  const isStill = isOut || !pulse || prefersReducedMotion()
  // Undefined stands for a moving light. A level is worked out just for a still one, so the effect
  // runs again when that level changes, but does not restart the movement for it.
  const stillLevel = isStill ? lightLevel(live.current) : undefined

  useEffect(() => {
    if (!base.current || !glow.current) return
    const layers = { base: base.current, glow: glow.current }
    // What this returns becomes the effect's cleanup, which ends the movement before a still level
    // is shown.
    if (stillLevel === undefined) return runScreenLight(layers, live)
    showStillLight(layers, stillLevel)
  }, [stillLevel, live])

  return (
    <div class={classes(styles.screen, styles[tone])}>
      <div ref={base} class={styles.base} />
      <div ref={glow} class={styles.glow} />
      {!isOut && <div class={styles.grain} />}
    </div>
  )
}

function CanvasPicture({ mode, live }: { mode: CanvasMode; live: Live }) {
  const ground = useRef<HTMLDivElement>(null)
  const { isOut } = live.current
  // A light that is out starts no canvas; going out runs the cleanup of the one before.
  useEffect(() => {
    if (ground.current && !isOut) return runCanvasLight(ground.current, mode, live)
  }, [mode, isOut, live])
  return <div ref={ground} class={styles.ground} />
}
