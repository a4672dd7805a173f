/*
 * Lets a child bring things to the hero in the order that `CARE_STEPS` lists for the band. The one
 * piece of state, `done`, counts the finished steps, and the drawing follows from it: which things
 * are placed, which are hidden and whether there is foam. `DragBoard` reports a drop to `care`,
 * which accepts only the step that is due and calls `act` after the last one.
 */
import { useState } from 'preact/hooks'
import { CARE_STEPS } from '../../content/playTables'
import styles from './Care.module.css'
import { DragBoard } from './DragBoard'
import type { GameProps, HeroReply } from './game'
import { boxCentre, boxStyle, type FullBox, gridSpots, mouthPoint } from './geometry'
import { gamePicture, ObjectArt } from './ObjectArt'

/** In per cent of the stage's width. */
const WIDEST = 18
/** So few things are brought one after the other. */
const ONE_BY_ONE = 3

/**
 * The keys come from band 2's list, while `care` looks up the steps of whichever band is played:
 * an item that band 2 lacks would find no reply here.
 */
const THANKS: Record<(typeof CARE_STEPS)[2][number], HeroReply> = {
  porridge: { mood: 'joy', mark: 'heart' },
  sponge: { mood: 'joy' },
  blanket: { mood: 'hop', mark: 'heart', power: 0.5 },
}

/** The hero is looked after before it sleeps: one thing follows the other. */
export function Care({ call, band, prop, hero, tone, react, act }: GameProps) {
  const steps = CARE_STEPS[band]
  const [done, setDone] = useState(0)
  // `done` only grows, so the foam stays once the sponge was used.
  const isWashed = steps.slice(0, done).includes('sponge')
  // With one or two steps only the due thing is drawn, in the middle of `prop`; from three on all
  // lie side by side.
  const isOneByOne = steps.length < ONE_BY_ONE
  const homes = gridSpots(steps.length, prop, steps.length)

  const care = (step: number) => {
    const item = steps[step]
    // A thing brought too early is not counted, so it never gets `placed` and glides home. After
    // the last step `done` equals the number of steps, which no step matches, so `act` can't
    // follow twice.
    if (step !== done || !item) return
    setDone(done + 1)
    tone(item === 'blanket' ? 523 : 660, 0.45, 0.8)
    react(THANKS[item])
    if (step === steps.length - 1) act(0)
  }
  return (
    <>
      <DragBoard
        items={steps.map((item, step) => {
          // A used blanket grows to three quarters of the hero's width: a hero 0.4 wide gives 0.4
          // * 75 = 30 per cent. Other used things get the `used` class instead.
          const isTucked = item === 'blanket' && step < done
          return {
            picture: <ObjectArt item={item} />,
            label: call,
            home: (isOneByOne ? undefined : homes[step]) ?? boxCentre(prop),
            placed: step < done ? placeOf(item, hero) : undefined,
            width: isTucked ? hero[2] * 75 : Math.min(WIDEST, ((100 * prop[2]) / steps.length) * 0.9),
            isGone: isOneByOne && step > done,
            class: step < done && !isTucked ? styles.used : undefined,
          }
        })}
        targets={[{ box: hero, label: call }]}
        onDrop={care}
      />
      {isWashed && <Foam hero={hero} />}
    </>
  )
}

/** The blanket lies over the hero; all else goes to its mouth. */
const placeOf = (item: string, hero: FullBox) =>
  item === 'blanket' ? { x: boxCentre(hero).x, y: (hero[1] + hero[3] * 0.8) * 100 } : mouthPoint(hero)

const BUBBLES = [0, 1, 2, 3, 4]

const Foam = ({ hero }: { hero: FullBox }) => (
  <div class={styles.foam} style={boxStyle(hero)}>
    {BUBBLES.map((bubble) => (
      <img key={bubble} src={gamePicture('foam')} alt="" />
    ))}
  </div>
)
