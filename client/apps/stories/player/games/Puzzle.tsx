/*
 * Lays pieces of the picture beside their slots and lets the child put them back. One index stands
 * for a piece, its slot and its place in the tray, and `placed`, `selected` and `carried` all
 * speak of pieces by it. A piece can be dragged, tapped and then sent to a lit slot, or placed by
 * a click; all three ways end in `place`. Once all pieces lie, `useWhole` waits a moment, and then
 * the hero is glad and `act(0)` ends the game.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import { useLatest } from '../../../../kit/latest'
import { usePress } from '../../../../kit/press'
import { PUZZLE_PIECES } from '../../content/playTables'
import { useFinger } from './finger'
import type { GameProps } from './game'
import game from './game.module.css'
import { boxCentre, boxStyle, type FullBox, type Point, partStyle, pointerPercent } from './geometry'
import { BAR_NOTES } from './notes'
import styles from './Puzzle.module.css'
import { fits, puzzlePlaces } from './puzzlePlaces'
import { TapMark } from './TapMark'

const TILTS = [-7, 6, -4, 8]
/** A finger that moves a piece less, in per cent of the stage, only taps it. */
const TAP_SLIP = 1.5
/** The whole picture shows for a moment before its seams go. */
const WHOLE_MS = 450

/** A part of the scene's picture is in pieces, which lie beside it. */
export function Puzzle({ call, band, prop, art, hint, tone, react, act }: GameProps) {
  // Kept in state, so that the pieces aren't laid out anew at each drawing.
  const [places] = useState(() => puzzlePlaces(PUZZLE_PIECES[band], prop))
  const [placed, setPlaced] = useState<readonly number[]>([])
  const [selected, setSelected] = useState<number>()
  const [carried, setCarried] = useState<{ piece: number; at: Point }>()
  const board = useRef<HTMLDivElement>(null)
  /** From the middle of the held piece to the finger. */
  const grip = useRef<Point>({ x: 0, y: 0 })
  const finger = useFinger()
  const isWhole = useWhole(placed.length === places.length, () => {
    react({ mood: 'joy', mark: 'heart' })
    act(0)
  })

  const place = (piece: number) => {
    // The note follows the number of pieces that already lie: the first piece gets note 0, the
    // second note 1, and from the fifth on it stays at 4.
    tone(BAR_NOTES[Math.min(4, placed.length)] ?? 0, 0.35)
    setPlaced([...placed, piece])
    setSelected(undefined)
  }
  const put = (slot: number) => {
    // A wrong slot costs nothing: the piece stays in the tray and is merely no longer selected.
    if (selected === slot) place(slot)
    else setSelected(undefined)
  }
  const underFinger = (event: PointerEvent): Point => {
    const { x, y } = board.current ? pointerPercent(event, board.current) : { x: 0, y: 0 }
    return { x: x - grip.current.x, y: y - grip.current.y }
  }
  const carrying = (piece: number, { slot, tray }: (typeof places)[number]) =>
    finger({
      press(event) {
        // `underFinger` subtracts the grip, so the old one has to go before the finger is
        // measured. With the tray at (80, 30) and the finger at (83, 34) the grip becomes (3, 4),
        // and a finger at (60, 44) then holds the piece at (57, 40), without a jump.
        grip.current = { x: 0, y: 0 }
        const at = underFinger(event)
        grip.current = { x: at.x - tray.x, y: at.y - tray.y }
      },
      move(_, event) {
        const at = underFinger(event)
        // The slip counts only until the piece is lifted. After that each move is followed, even
        // back across its place in the tray.
        if (carried || Math.hypot(at.x - tray.x, at.y - tray.y) >= TAP_SLIP) setCarried({ piece, at })
      },
      lift(event) {
        // `carried` keeps its value within this call, so the next line can still tell a tap from a
        // drag. A piece dropped away from its slot goes back to the tray, as nothing carries it
        // any more.
        setCarried(undefined)
        if (!carried) setSelected(selected === piece ? undefined : piece)
        else if (fits(underFinger(event), slot)) place(piece)
      },
      // A touch that is broken off neither places nor selects the piece.
      lose: () => setCarried(undefined),
    })

  if (isWhole) return null
  // The hint is about the selected piece, or else the first one not placed. When all lie in place
  // the index is -1, `wanted` is undefined and no mark is drawn.
  const next = selected ?? places.findIndex((_, piece) => !placed.includes(piece))
  const wanted = places[next]
  return (
    <div ref={board} class={styles.board}>
      {places.map(({ slot }, index) => (
        <Slot
          key={slot.join()}
          box={slot}
          label={call}
          isFilled={placed.includes(index)}
          isLit={selected !== undefined}
          onPress={() => put(index)}
        />
      ))}
      {places.map((home, piece) => {
        const isPlaced = placed.includes(piece)
        const isCarried = carried?.piece === piece
        const at = isPlaced ? boxCentre(home.slot) : isCarried ? carried.at : home.tray
        return (
          <button
            key={home.slot.join()}
            type="button"
            class={classes(styles.piece, game.held, isCarried && styles.carried)}
            style={{
              width: `${home.slot[2] * 100}%`,
              height: `${home.slot[3] * 100}%`,
              '--x': `${at.x}`,
              '--y': `${at.y}`,
              '--tilt': isPlaced || isCarried ? '0deg' : `${TILTS[piece]}deg`,
            }}
            aria-label={call}
            aria-pressed={selected === piece}
            disabled={isPlaced}
            data-prop={!isPlaced || undefined}
            {...carrying(piece, home)}
            onClick={() => place(piece)}
          >
            <span class={styles.cut}>{art && <img src={art} alt="" style={partStyle(home.slot)} />}</span>
          </button>
        )
      })}
      {hint && wanted && <TapMark at={selected === undefined ? wanted.tray : boxCentre(wanted.slot)} />}
    </div>
  )
}

type SlotProps = { box: FullBox; label: string; isFilled: boolean; isLit: boolean; onPress: () => void }

/** A veil over the picture. A keyboard puts a piece here by the piece alone. */
function Slot({ box, label, isFilled, isLit, onPress }: SlotProps) {
  // A slot can be pressed only while some piece is selected and the slot is empty.
  return (
    <button
      type="button"
      class={classes(styles.slot, isFilled && styles.filled, isLit && styles.lit)}
      style={boxStyle(box)}
      aria-label={label}
      tabIndex={-1}
      disabled={isFilled || !isLit}
      {...usePress(onPress)}
    />
  )
}

/** True a moment after all pieces lie in their places. */
function useWhole(isComplete: boolean, onWhole: () => void): boolean {
  // The timer is started once, when the last piece lies, yet calls the callback of the newest
  // drawing.
  const latest = useLatest(onWhole)
  const [isWhole, setWhole] = useState(false)
  useEffect(() => {
    if (!isComplete) return
    const timer = setTimeout(() => {
      setWhole(true)
      latest.current()
    }, WHOLE_MS)
    // If the puzzle is left within the wait, `onWhole` is not called.
    return () => clearTimeout(timer)
  }, [isComplete])
  return isWhole
}
