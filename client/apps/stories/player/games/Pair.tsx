/*
 * Holds two card games. In `Search` both cards lie open and one is the thing in the hero's
 * thought; in `Memory` the cards are turned over until each has its twin. `Pair` chooses the game
 * by the age band and the things on the cards by the story. Both games shuffle their deck once,
 * name a card by its index in it, and call `act(0)` when the game is won.
 */
import { useEffect, useState } from 'preact/hooks'
import { GAME_OBJECTS, isOldestBand } from '../../content/playTables'
import { prefersReducedMotion } from '../../media/viewMode'
import { Cards } from './Cards'
import type { GameProps } from './game'
import { boxCentre } from './geometry'
import { gamePicture, ObjectArt } from './ObjectArt'
import styles from './Pair.module.css'

/** The thought hangs no higher, in per cent: a phone on its side cuts the stage above. */
const THOUGHT_TOP = 27
/** How long two cards that don't match can be looked at. */
const LOOK_MS = 1_000

/** A child finds the card that the hero thinks of; the oldest turn cards over, two by two. */
export function Pair(props: GameProps) {
  const known = (props.objects ?? []).filter((key) => GAME_OBJECTS.some((one) => one === key))
  const isMemory = isOldestBand(props.band)
  const usual = isMemory ? ['ball', 'drum', 'car'] : ['ball', 'drum']
  // Fewer than two known keys make no game, so the usual things replace them altogether: a single
  // known key is dropped, not filled up.
  const items = known.length >= 2 ? known : usual
  return isMemory ? <Memory {...props} items={items} /> : <Search {...props} items={items} />
}

type PairProps = GameProps & { items: readonly string[] }

function Search({ items, prop, hero, call, hint, tone, react, act }: PairProps) {
  // The first item is the one to find. The deck is shuffled, so its place gives nothing away.
  const [wanted = ''] = items
  const [deck] = useState(() => shuffled(items.slice(0, 2)))
  const [found, setFound] = useState<readonly number[]>([])

  const pick = (card: number, element: HTMLElement) => {
    if (deck[card] !== wanted) return wobble(element)
    // The right card stays pressable, and without this line a second press would call `act` again.
    if (found.length > 0) return
    setFound([card])
    tone(784, 0.4)
    react({ mood: 'joy', mark: 'heart' })
    act(0)
  }
  return (
    <>
      <span
        class={styles.thought}
        style={{ left: `${boxCentre(hero).x}%`, top: `${Math.max(hero[1] * 100, THOUGHT_TOP)}%` }}
      >
        <img src={gamePicture('thought')} alt="" />
        <span>
          <ObjectArt item={wanted} />
        </span>
      </span>
      <Cards
        deck={deck}
        up={[...deck.keys()]}
        found={found}
        box={prop}
        label={call}
        hinted={hint ? deck.indexOf(wanted) : undefined}
        onPress={pick}
      />
    </>
  )
}

function Memory({ items, prop, call, hint, tone, react, act }: PairProps) {
  const [deck] = useState(() => shuffled([...items, ...items]))
  /** One card or two, not found yet. */
  const [up, setUp] = useState<readonly number[]>([])
  const [found, setFound] = useState<readonly number[]>([])
  const [first] = up

  useEffect(() => {
    if (up.length < 2) return
    // The empty list is the argument that the timer hands to `setUp`: it turns both cards back.
    // The cleanup stops the timer if the game is left before that.
    const timer = setTimeout(setUp, LOOK_MS, [])
    return () => clearTimeout(timer)
  }, [up])

  const turn = (card: number) => {
    // Nothing turns while two cards are being looked at. An open card is refused too, or it would
    // match itself.
    if (up.length === 2 || up.includes(card) || found.includes(card)) return
    tone(587 + 110 * up.length, 0.18)
    // Passes for the first card of a turn and for a second that doesn't match; what follows is for
    // a pair. The second card of a pair thus never enters `up`.
    if (first === undefined || deck[first] !== deck[card]) return setUp([...up, card])
    // `found` is still the old list in this call, so the end of the game is judged by `all`.
    const all = [...found, first, card]
    setUp([])
    setFound(all)
    tone(880, 0.35)
    if (all.length < deck.length) return react({ mood: 'hop', mark: 'note' })
    react({ mood: 'joy', mark: 'heart' })
    act(0)
  }
  const isTwin = (item: string, card: number) =>
    up.length === 1 && first !== undefined && card !== first && item === deck[first]
  const twin = deck.findIndex(isTwin)
  // With one card open the hint is its twin: in ball, drum, ball, drum with card 1 open, it is
  // card 3. Otherwise it is the first card not found yet.
  const hinted = twin < 0 ? deck.findIndex((_, card) => !found.includes(card)) : twin
  return (
    <Cards
      deck={deck}
      up={[...up, ...found]}
      found={found}
      box={prop}
      label={call}
      hinted={hint ? hinted : undefined}
      onPress={turn}
    />
  )
}

function wobble(card: HTMLElement) {
  if (prefersReducedMotion()) return
  card.animate({ rotate: ['0deg', '-6deg', '5deg', '-3deg', '0deg'] }, 450)
}

function shuffled<Item>(items: readonly Item[]): Item[] {
  // Each round takes one random item out of this copy, so every item comes out once and the list
  // of the caller stays as it was.
  const left = [...items]
  return items.flatMap(() => left.splice(Math.floor(Math.random() * left.length), 1))
}
