/*
 * Lets rings be dragged onto a single pole in a fixed order. One number, the height, is both the
 * count of rings that lie on the pole and the index of the next one wanted, so every ring's place
 * follows from it.
 */
import { useState } from 'preact/hooks'
import { TOWER_HEIGHTS } from '../../content/playTables'
import { DragBoard } from './DragBoard'
import { poleBox, RING_HEIGHT, ringHomes, ringWidth, stackPlace } from './dragPlaces'
import type { GameProps } from './game'
import { gamePicture } from './ObjectArt'
import styles from './Tower.module.css'

const NOTES = [523, 587, 659, 784]
/**
 * Pictures repeat after these: ring 5 would look like ring 0.
 */
const RING_PICTURES = 5

/** Rings go on a pole, the biggest first. */
export function Tower({ call, band, prop, tone, react, act }: GameProps) {
  const [height, setHeight] = useState(0)
  const count = TOWER_HEIGHTS[band]
  const pole = poleBox(prop)

  const stack = (ring: number) => {
    // This refuses rings that come too early as well as those already stacked, whose index is
    // below the height.
    if (ring !== height) return
    setHeight(height + 1)
    tone(NOTES[ring] ?? 0, 0.35)
    // With four rings, ring 3 is the last and ends the game.
    const isLast = ring === count - 1
    react(isLast ? { mood: 'joy', mark: 'heart' } : { mood: 'hop', mark: 'note', power: 0.8 })
    if (isLast) act(0)
  }
  return (
    <DragBoard
      items={ringHomes(count, prop).map((home, ring) => ({
        picture: <img class={styles.ring} src={gamePicture(`ring-${ring % RING_PICTURES}`)} alt="" />,
        label: call,
        home,
        placed: ring < height ? stackPlace(ring, pole) : undefined,
        width: ringWidth(ring, count),
        height: RING_HEIGHT,
      }))}
      targets={[
        {
          box: pole,
          label: call,
          children: <img class={styles.pole} src={gamePicture('pole')} alt="" />,
        },
      ]}
      onDrop={stack}
    />
  )
}
