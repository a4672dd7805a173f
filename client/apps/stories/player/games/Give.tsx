import { useState } from 'preact/hooks'
import { DragBoard } from './DragBoard'
import type { GameProps } from './game'
import { boxCentre, gridSpots, mouthPoint, type Point } from './geometry'
import { ObjectArt } from './ObjectArt'

/** In per cent of the stage's width. */
const WIDEST = 18
const GIVEN_WIDTH = 13

type Gift = { item: string; label: string; home: Point; width: number }

type GiveProps = Pick<GameProps, 'hero'> & {
  gifts: readonly Gift[]
  wanted: number
  /** What the hero is called as the place where things go. */
  label: string
  onGive: (isRight: boolean) => void
}

/** The hero takes one of the things and holds it; any other goes back. */
function Give({ gifts, wanted, label, hero, onGive }: GiveProps) {
  const [isGiven, setGiven] = useState(false)
  const give = (index: number) => {
    const isRight = index === wanted
    setGiven(isRight)
    onGive(isRight)
  }
  return (
    <DragBoard
      items={gifts.map(({ item, label, home, width }, index) => {
        const isHeld = isGiven && index === wanted
        return {
          picture: <ObjectArt item={item} />,
          label,
          home,
          placed: isHeld ? mouthPoint(hero) : undefined,
          width: isHeld ? GIVEN_WIDTH : width,
          isOff: isGiven,
        }
      })}
      targets={[{ box: hero, label }]}
      onDrop={give}
    />
  )
}

/** There is one thing, and the hero is waiting for it. */
export function Deliver({ call, labels, objects, prop, hero, tone, react, act }: GameProps) {
  const gift = { item: objects?.[0] ?? 'star', label: call, home: boxCentre(prop), width: WIDEST }
  const give = () => {
    tone(770, 0.4)
    react({ mood: 'joy', mark: 'heart' })
    act(0)
  }
  return <Give gifts={[gift]} wanted={0} label={labels[0] ?? call} hero={hero} onGive={give} />
}

const TOYS = ['drum', 'rattle']
const MORE_TOYS = [...TOYS, 'ball']

/** There are several, and the narrator says which one the hero would like. */
export function Gift({ call, labels, objects, want = 0, band, prop, hero, tone, react, act }: GameProps) {
  const items = objects?.length ? objects : band === 4 ? MORE_TOYS : TOYS
  const wanted = want < items.length ? want : 0
  const homes = gridSpots(items.length, prop, items.length)
  const give = (isRight: boolean) => {
    if (isRight) tone(705, 0.4)
    else tone(180, 0.3)
    react(isRight ? { mood: 'joy', mark: 'heart' } : { mood: 'no' })
    act(isRight ? 0 : 1)
  }
  return (
    <Give
      gifts={items.map((item, index) => ({
        item,
        label: labels[index === wanted ? 0 : 1] ?? call,
        home: homes[index] ?? boxCentre(prop),
        width: Math.min(WIDEST, ((100 * prop[2]) / items.length) * 0.92),
      }))}
      wanted={wanted}
      label={call}
      hero={hero}
      onGive={give}
    />
  )
}
