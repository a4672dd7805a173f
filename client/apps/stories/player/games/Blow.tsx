import { useEffect, useRef, useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import { toyPicture } from '../../art/otherPictures'
import styles from './Blow.module.css'
import { useFinger } from './finger'
import type { GameProps } from './game'
import game from './game.module.css'
import { boxStyle } from './geometry'
import { breathOf } from './hearing'
import { useMicLevel } from './micLevel'

const SEEDS = 24
/** So long it takes to blow all seeds away, at usual strength. */
const BLOW_SECONDS = 2.4
const STRONGEST = 1.6
/** A key blows once. */
const PUFF_SECONDS = 0.8
const LONGEST_FRAME_SECONDS = 0.1

/** A dandelion loses its seeds to the child's breath, or to a finger that stays on it. */
export function Blow({ call, prop, hint, quiet, react, act }: GameProps) {
  const blown = useRef(0)
  const [flown, setFlown] = useState(0)
  const [isDone, setDone] = useState(false)
  const plant = useRef<HTMLButtonElement>(null)
  const breath = useRef(0)
  const holding = useRef<number>(undefined)
  const finger = useFinger()

  const bend = (wind: number) => plant.current?.style.setProperty('--wind', `${wind}`)
  const push = (strength: number, seconds: number) => {
    if (blown.current === 1) return
    blown.current = Math.min(1, blown.current + (seconds / BLOW_SECONDS) * Math.min(STRONGEST, strength))
    setFlown(Math.round(SEEDS * blown.current))
    bend(Math.min(1, strength))
    if (blown.current < 1) return
    setDone(true)
    bend(0)
    react({ mood: 'joy', mark: 'heart' })
    act(0)
  }

  const hold = (since: number) => {
    holding.current = requestAnimationFrame((now) => {
      push(1, Math.min(LONGEST_FRAME_SECONDS, Math.max(0, now - since) / 1000))
      if (blown.current < 1) hold(now)
    })
  }
  const letGo = () => {
    cancelAnimationFrame(holding.current ?? 0)
    holding.current = undefined
    if (breath.current === 0) bend(0)
  }
  useEffect(() => letGo, [])

  useMicLevel(quiet && !isDone, (level, seconds) => {
    breath.current = breathOf(level)
    if (breath.current > 0) push(breath.current, seconds)
    else if (holding.current === undefined) bend(0)
  })
  // Nobody listens while the narrator speaks.
  useEffect(() => {
    breath.current = 0
    if (holding.current === undefined) bend(0)
  }, [quiet])

  return (
    <button
      ref={plant}
      type="button"
      class={classes(styles.plant, game.held, hint && flown === 0 && styles.wanted)}
      style={boxStyle(prop)}
      aria-label={call}
      data-prop={!isDone || undefined}
      {...finger({ press: () => hold(performance.now()), lift: letGo, lose: letGo })}
      onClick={() => push(1, PUFF_SECONDS)}
    >
      <span class={styles.stalk}>
        {Array.from({ length: SEEDS }, (_, seed) => (
          <img
            // Seeds keep their places.
            key={`${seed}`}
            class={styles.seed}
            src={toyPicture('dandelion-seed')}
            alt=""
            data-flown={(7 * seed) % SEEDS < flown || undefined}
            style={{
              '--turn': `${(seed / SEEDS) * 360}deg`,
              '--across': `${70 + ((37 * seed) % 110)}cqw`,
              '--up': `${-12 - ((53 * seed) % 45)}cqh`,
            }}
          />
        ))}
        <img class={styles.stem} src={toyPicture('dandelion-stem')} alt="" />
      </span>
    </button>
  )
}
