/*
 * Lays a deck out as a centred grid of buttons, one for each card. `Cards` keeps no state: the
 * caller passes in which positions of the deck show their face and which are found, and a press
 * goes back out as such a position together with the pressed element. What turns over next is
 * therefore up to the caller.
 */
import { classes } from '../../../../kit/classes'
import { usePress } from '../../../../kit/press'
import styles from './Cards.module.css'
import { type FullBox, gridSpots, type Point, pointStyle } from './geometry'
import { gamePicture, ObjectArt } from './ObjectArt'
import { TapMark } from './TapMark'

/** How much of its place a card takes. */
const FILL = 0.9

type CardsProps = {
  deck: readonly string[]
  /** The cards that show their face. */
  up: readonly number[]
  found: readonly number[]
  box: FullBox
  label: string
  /** A card to point at. */
  hinted?: number
  onPress: (card: number, element: HTMLElement) => void
}

export function Cards({ deck, up, found, box, label, hinted, onPress }: CardsProps) {
  const [left, top, across, down] = box
  // Four cards make two rows of two, six make two rows of three; with five the second row is one
  // short.
  const columns = deck.length > 4 ? 3 : 2
  const rows = Math.ceil(deck.length / columns)
  // A card is 3 wide and 4 high, the stage 3 wide and 2 high.
  const width = Math.min(across / columns, down / rows / 2)
  // The grid gets just the width its cards need, centred in the box, so spare room lies at both
  // sides. Four cards in a box 0.8 wide and 0.8 high: width is min(0.4, 0.2) = 0.2, the grid is
  // 0.4 wide and starts 0.2 in from the left.
  const spots = gridSpots(
    deck.length,
    [left + (across - columns * width) / 2, top, columns * width, down],
    columns,
  )
  // Position 0 can be hinted too, hence the check for undefined and not for a falsy number.
  const pointed = hinted === undefined ? undefined : spots[hinted]
  return (
    <>
      {spots.map((at, card) => (
        <Card
          // Cards keep their places.
          key={`${card}`}
          item={deck[card] ?? ''}
          at={at}
          width={width * FILL}
          label={label}
          isUp={up.includes(card)}
          isFound={found.includes(card)}
          onPress={(element) => onPress(card, element)}
        />
      ))}
      {pointed && <TapMark at={pointed} />}
    </>
  )
}

type CardProps = {
  item: string
  at: Point
  width: number
  label: string
  isUp: boolean
  isFound: boolean
  onPress: (element: HTMLElement) => void
}

/**
 * A found card loses `data-prop` but stays a live button, so its presses still reach `onPress`.
 */
function Card({ item, at, width, label, isUp, isFound, onPress }: CardProps) {
  return (
    <button
      type="button"
      class={classes(styles.card, isFound && styles.found)}
      style={{ ...pointStyle(at), width: `${width * 100}%` }}
      aria-label={label}
      aria-pressed={isFound}
      data-prop={!isFound || undefined}
      {...usePress(({ currentTarget }) => onPress(currentTarget))}
    >
      <span class={classes(styles.sides, isUp && styles.up)}>
        <img src={gamePicture('card-back')} alt="" />
        <span class={styles.face}>
          <img src={gamePicture('card-face')} alt="" />
          <span>
            <ObjectArt item={item} />
          </span>
        </span>
      </span>
    </button>
  )
}
