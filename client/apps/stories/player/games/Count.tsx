/*
 * Has the child drag things from a table to the hero until a wanted number is reached. `given` is
 * the only state: its length is the tally and picks the next note, and the place of an item in it
 * picks the hollow on the plate. `DragBoard` hands each drop to `give`, which appends the item,
 * and the next drawing puts it on the plate.
 */
import { useState } from 'preact/hooks'
import { COUNT_LIMITS, countTarget } from '../../content/playTables'
import styles from './Count.module.css'
import { DragBoard } from './DragBoard'
import { plateBox, plateSlot } from './dragPlaces'
import type { GameProps } from './game'
import { boxCentre, gridSpots } from './geometry'
import { BAR_NOTES } from './notes'
import { gamePicture, ObjectArt } from './ObjectArt'

/** In per cent of the stage's width. */
const WIDEST = 10
const GIVEN_WIDTH = 5

/** The hero gets exactly so many: as many as its plate has hollows, though there may be more on the table. */
export function Count({ call, objects, count, band, prop, hero, tone, react, act }: GameProps) {
  // Holds positions on the table in the order they were given, not a mere count.
  const [given, setGiven] = useState<readonly number[]>([])
  const wanted = countTarget(band, count)
  // The same box serves as a second drop area and as the base for the hollows, so things land
  // where the child may also let them go.
  const plate = plateBox(wanted, hero)
  const homes = gridSpots(wanted + COUNT_LIMITS[band].extra, prop)

  const give = (item: number) => {
    const position = given.length
    // When the plate is full, the extra things can still be dragged but are not added, so they
    // glide home and `act` is not called again.
    if (position === wanted) return
    // With three wanted, the third drop finds two given: 2 + 1 === 3, so the hero rejoices and the
    // game reports its end.
    const isLast = position + 1 === wanted
    setGiven([...given, item])
    tone(BAR_NOTES[position] ?? 0, 0.35)
    react(isLast ? { mood: 'joy', mark: 'heart' } : { mood: 'hop' })
    if (isLast) act(0)
  }
  return (
    <>
      <DragBoard
        items={homes.map((home, index) => {
          // If `given` is [4, 1], thing 4 lies in hollow 0 and thing 1 in hollow 1; the others get
          // -1 and stay at home.
          const position = given.indexOf(index)
          const isGiven = position >= 0
          return {
            picture: <ObjectArt item={objects?.[0] ?? 'berry'} />,
            label: call,
            home,
            placed: isGiven ? plateSlot(position, wanted, plate) : undefined,
            width: isGiven ? GIVEN_WIDTH : Math.min(WIDEST, ((100 * prop[2]) / 3) * 0.8),
          }
        })}
        targets={[
          {
            box: hero,
            also: plate,
            label: call,
            children: (
              <img
                class={styles.plate}
                style={{ width: `${plate[2] * 100}cqw` }}
                src={gamePicture(`plate-${wanted}`)}
                alt=""
              />
            ),
          },
        ]}
        onDrop={give}
      />
      <output class={styles.tally} style={{ '--x': `${boxCentre(hero).x}%`, '--y': `${hero[1] * 100 - 1}%` }}>
        {given.length > 0 && <b key={given.length}>{given.length}</b>}
      </output>
    </>
  )
}
