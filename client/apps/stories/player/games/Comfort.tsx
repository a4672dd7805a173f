import { useRef, useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import styles from './Comfort.module.css'
import { useFinger } from './finger'
import type { GameProps } from './game'
import game from './game.module.css'
import { boxCentre, boxStyle } from './geometry'
import { gamePicture } from './ObjectArt'
import { TapMark } from './TapMark'

const STROKES = 3
const NOTES = [523, 587, 659] as const
/** A finger that stays on the hero strokes it again after such a way, and not too fast. */
const STROKE_PX = 70
const STROKE_MS = 450
/** The cloud hangs no higher, in per cent: a phone on its side cuts the stage above. */
const CLOUD_TOP = 26

/** A sad hero feels better after it was stroked three times. */
export function Comfort({ call, hero, hint, tone, react, sadden, act }: GameProps) {
  const [left, setLeft] = useState(STROKES)
  const last = useRef<PointerEvent>(undefined)
  const finger = useFinger()

  const stroke = () => {
    if (left === 0) return
    const still = left - 1
    setLeft(still)
    sadden(still / STROKES)
    tone(NOTES[STROKES - left] ?? 0, still > 0 ? 0.35 : 0.6)
    if (still > 0) return react({ mood: 'hop', mark: 'heart', power: 0.6 })
    react({ mood: 'joy', mark: 'heart', power: 1.2 })
    act(0)
  }
  const strokeAt = (event: PointerEvent) => {
    last.current = event
    stroke()
  }
  const move = (event: PointerEvent) => {
    if (!last.current || event.timeStamp - last.current.timeStamp <= STROKE_MS) return
    const way = Math.hypot(event.clientX - last.current.clientX, event.clientY - last.current.clientY)
    if (way > STROKE_PX) strokeAt(event)
  }

  const sadness = left / STROKES
  const cloud = { left: `${boxCentre(hero).x}%`, top: `${Math.max(hero[1] * 100 + 2, CLOUD_TOP)}%` }
  return (
    <>
      <button
        type="button"
        class={classes(styles.hero, game.held)}
        style={boxStyle(hero)}
        aria-label={call}
        data-prop={left > 0 || undefined}
        {...finger({ press: strokeAt, move: (_, event) => move(event) })}
        onClick={stroke}
      />
      <span class={styles.cloud} style={cloud}>
        <img src={gamePicture('cloud-glad')} alt="" style={{ opacity: 1 - sadness }} />
        <img src={gamePicture('cloud-sad')} alt="" style={{ opacity: sadness }} />
      </span>
      {hint && left > 0 && <TapMark at={boxCentre(hero)} />}
    </>
  )
}
