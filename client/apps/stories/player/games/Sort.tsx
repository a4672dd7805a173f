/*
 * Lets toys be dragged to houses and takes a toy just where the layout says it lives. The layout
 * follows from the age band and the scene's line; the set of housed toys is the one piece of
 * state, and places, widths and the closed doors are derived from it. DragBoard reports a drop as
 * two indices, and the last right one ends the game.
 */
import { useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import { sortCriterion } from '../../content/playTables'
import { DragBoard } from './DragBoard'
import { type House, houseBox, housePlace, SORT_LAYOUTS, toyHomes, toyLook } from './dragPlaces'
import type { GameProps } from './game'
import { BAR_NOTES } from './notes'
import { gamePicture } from './ObjectArt'
import styles from './Sort.module.css'

/** In per cent of the stage's width. */
const OUTSIDE_WIDTH = 8
/**
 * A toy shrinks as it goes in, to leave room for others in the same house.
 */
const INSIDE_WIDTH = 5

/** Every toy goes home, to the house that looks like it. */
export function Sort({ call, band, at, prop, tone, react, act }: GameProps) {
  // The value at toys[i] is the index of the house where toy i belongs.
  const { houses, toys } = SORT_LAYOUTS[sortCriterion(band, at)]
  const [housed, setHoused] = useState<ReadonlySet<number>>(new Set())
  const isNight = housed.size === toys.length
  const boxes = houses.map((_, house) => houseBox(house, houses.length, prop))
  const homes = toyHomes(toys.length, prop)

  const bringHome = (toy: number, house: number) => {
    // A wrong house changes nothing, so the toy has no place there and makes no sound.
    if (toys[toy] !== house) return
    // A new set, since state must not be changed in place. The checks below use it because housed
    // is still the old one here.
    const after = new Set(housed).add(toy)
    setHoused(after)
    tone(BAR_NOTES[house % BAR_NOTES.length] ?? 0, 0.3)
    const isLast = after.size === toys.length
    react(isLast ? { mood: 'joy', mark: 'heart' } : { mood: 'hop', mark: 'note', power: 0.8 })
    if (isLast) act(0)
  }
  return (
    <DragBoard
      items={toys.map((house, toy) => {
        const look = houses[house]
        const box = boxes[house]
        // Housed toys of the same house with a lower index come first. With toys 0 and 2 of one
        // house, toy 2 alone takes place 0 and moves to place 1 when toy 0 arrives.
        const neighbours = toys.filter((other, index) => index < toy && other === house && housed.has(index))
        return {
          picture: look && <img class={styles.toy} src={gamePicture(toyLook(look, toy))} alt="" />,
          label: call,
          home: homes[toy] ?? { x: 0, y: 0 },
          placed: box && housed.has(toy) ? housePlace(box, neighbours.length) : undefined,
          width: housed.has(toy) ? INSIDE_WIDTH : OUTSIDE_WIDTH,
          class: isNight ? styles.indoors : undefined,
        }
      })}
      targets={houses.map((house, index) => ({
        box: boxes[index] ?? prop,
        label: `${call} ${index + 1}`,
        children: <HousePicture house={house} isShut={isNight} />,
      }))}
      onDrop={bringHome}
    />
  )
}

/** The doors close over the toys once all of them are home. */
const HousePicture = ({ house: { colour, sign }, isShut }: { house: House; isShut: boolean }) => (
  <>
    <img class={styles.house} src={gamePicture(`house-${colour}-open`)} alt="" />
    <img
      class={classes(styles.house, styles.doors, isShut && styles.shut)}
      src={gamePicture(`house-${colour}-shut`)}
      alt=""
    />
    {sign && <img class={classes(styles.house, styles.sign)} src={gamePicture(`sign-${sign}`)} alt="" />}
  </>
)
