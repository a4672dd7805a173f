/*
 * Shows a picture button at the end of each road and reports the chosen branch through `act`. The
 * choice is kept only to mark the pressed button; neither button is turned off by it.
 */
import { useState } from 'preact/hooks'
import styles from './Fork.module.css'
import type { Tone } from './game'
import { type Point, pointStyle } from './geometry'

/**
 * The position here is the branch number that also indexes `visits` and `labels`. The frequencies
 * serve as keys too, so they must differ.
 */
const BRANCHES: { at: Point; frequency: number }[] = [
  { at: { x: 29, y: 51 }, frequency: 185 },
  { at: { x: 65, y: 51 }, frequency: 640 },
]

type ForkProps = {
  /** The pictures at the end of both roads. */
  visits: readonly (string | undefined)[]
  call: string
  labels: readonly string[]
  tone: Tone
  act: (branch: number) => void
}

/** The road divides: the child chooses, as often as it likes, until it goes on. */
export function Fork({ visits, call, labels, tone, act }: ForkProps) {
  const [chosen, setChosen] = useState<number>()
  return BRANCHES.map(({ at, frequency }, branch) => {
    const picture = visits[branch]
    // A branch without a picture is left out, but the other keeps its number.
    if (!picture) return null
    return (
      <button
        key={frequency}
        type="button"
        class={styles.branch}
        style={pointStyle(at)}
        aria-label={labels[branch] ?? call}
        aria-pressed={chosen === branch}
        data-prop
        onClick={() => {
          setChosen(branch)
          tone(frequency, 0.22)
          act(branch)
        }}
      >
        <img src={picture} alt="" draggable={false} />
      </button>
    )
  })
}
