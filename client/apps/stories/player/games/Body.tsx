import { useState } from 'preact/hooks'
import { HeartIcon } from '../../../../kit/icons'
import { usePress } from '../../../../kit/press'
import { bodyPartBox, bodyParts } from '../../content/gameBoxes'
import styles from './Body.module.css'
import type { GameProps } from './game'
import {
  boxCentre,
  boxStyle,
  type FullBox,
  fullBox,
  inBox,
  type Point,
  pointerPercent,
  pointStyle,
} from './geometry'
import { TapMark } from './TapMark'

/** Of these a hero has two. */
const PAIRS = ['eyes', 'ears', 'paws']

/** The narrator asks for one part of the hero after the other. */
export function Body({ call, labels, band, parts, layout, hero, hint, tone, react, act, say }: GameProps) {
  const asked = bodyParts(parts, band, Math.max(1, labels.length)).map((part) => ({
    part,
    // A hero may have something that this version doesn't know.
    box: fullBox(bodyPartBox(part, hero, layout?.parts) ?? hero),
  }))
  const [current, setCurrent] = useState(0)
  const [misses, setMisses] = useState(0)
  const wanted = asked[current]

  const find = () => {
    setCurrent(current + 1)
    setMisses(0)
    react({ mood: 'joy', mark: 'heart' })
    if (current === asked.length - 1) act(current)
    else say(current)
  }
  const miss = () => {
    setMisses(misses + 1)
    tone(330, 0.18)
    react({ mood: 'hop', power: 0.45 })
    if (misses % 2 === 1) say(current - 1)
  }
  const press = usePress((event) => {
    if (!wanted) return
    // A keyboard has no place on the picture.
    if (event.type === 'click') return find()
    if (!inBox(pointerPercent(event, event.currentTarget), wanted.box)) return miss()
    tone(660 + 60 * current, 0.4)
    find()
  })

  return (
    <>
      <button
        type="button"
        class={styles.body}
        aria-label={(wanted && labels[current - 1]) ?? call}
        {...press}
      >
        <span class={styles.hero} style={boxStyle(hero)} data-prop={wanted && true} />
      </button>
      {asked.slice(0, current).flatMap(({ part, box }) =>
        heartsOn(part, box).map((at) => (
          <span key={`${part} ${at.x}`} class={styles.heart} style={pointStyle(at)}>
            <HeartIcon />
          </span>
        )),
      )}
      {wanted && (hint || misses >= 2) && <TapMark at={boxCentre(wanted.box)} />}
    </>
  )
}

function heartsOn(part: string, box: FullBox): Point[] {
  const centre = boxCentre(box)
  if (!PAIRS.includes(part)) return [centre]
  return [0.2, 0.8].map((across) => ({ x: (box[0] + box[2] * across) * 100, y: centre.y }))
}
