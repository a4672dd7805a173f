/*
 * Draws mist on one canvas per cloud and passes the finger's path to every cloud still there. A
 * cloud that reports itself wiped is added to the gone ones, with a tone, and the game ends when
 * none is left. A click on a cloud clears it at once by the same route.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import { useFinger } from './finger'
import type { GameProps } from './game'
import game from './game.module.css'
import { boxStyle, polygonBox } from './geometry'
import { createMist, type Mist } from './mistCanvas'
import styles from './Wipe.module.css'

/** Mist hides the picture, and a finger wipes it off. Clouds lie over each other: it wipes all that it meets. */
export function Wipe({ call, prop, layout, tone, act }: GameProps) {
  // Without clouds in the layout there is a single one, which covers prop.
  const clouds = layout?.clouds?.length ? layout.clouds : [undefined]
  const canvases = useRef<(HTMLCanvasElement | null)[]>([])
  const mists = useRef<(Mist | null)[]>([])
  const last = useRef<PointerEvent>(undefined)
  const [gone, setGone] = useState<readonly number[]>([])
  const finger = useFinger()

  // The canvases are in the document by now, and the mist is drawn before the browser paints, so
  // the picture doesn't flash uncovered.
  useLayoutEffect(() => {
    mists.current = canvases.current.map((canvas, index) => canvas && createMist(canvas, clouds[index]))
  }, [])

  // Expects indices not yet gone, since the end is found by comparing lengths.
  const clear = (some: readonly number[]) => {
    if (some.length === 0) return
    for (const index of some) tone(698 + 40 * index, 0.4)
    const all = [...gone, ...some]
    setGone(all)
    if (all.length === clouds.length) act(0)
  }
  const wipe = (way: readonly PointerEvent[]) => {
    last.current = way.at(-1)
    // Wiping happens inside the filter, so it must run for each remaining cloud and not stop at
    // the first hit.
    clear([...clouds.keys()].filter((index) => !gone.includes(index) && mists.current[index]?.wipe(way)))
  }

  return (
    <div
      class={classes(styles.sky, game.held)}
      {...finger({
        press: (event) => wipe([event]),
        // The last point is put in front to close the gap between two moves. A press starts with
        // its own point alone, so no stroke joins it to the previous one.
        move: (way) => wipe(last.current ? [last.current, ...way] : way),
      })}
    >
      {clouds.map((cloud, index) => {
        const isGone = gone.includes(index)
        return (
          <button
            // Clouds keep their places.
            key={`${index}`}
            type="button"
            class={classes(styles.cloud, isGone && styles.gone)}
            style={boxStyle(cloud ? polygonBox(cloud) : prop)}
            aria-label={call}
            disabled={isGone}
            data-prop={!isGone || undefined}
            onClick={() => clear([index])}
          >
            <canvas
              ref={(canvas) => {
                canvases.current[index] = canvas
              }}
            />
          </button>
        )
      })}
    </div>
  )
}
