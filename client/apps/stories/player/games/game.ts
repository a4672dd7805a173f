/**
 * What a small game of a play story is given, and how it answers.
 *
 * A game is a component that stands over the scene's picture, the stage. It shows its things, lets the child play, and
 * calls back; it knows neither the story nor the voice. Each family of games is a file that lists its components by
 * kind (`drag.tsx`, `touch.tsx`, `sound.tsx`, `microphone.tsx`) and keeps its tables, tones and answers to itself:
 *
 *     export const dragGames = { deliver: Deliver, count: Count } satisfies Games
 *
 *     function Count({ band, count, objects, prop, hero, tone, react, act }: GameProps) { … }
 *
 * The stage is always 3:2. Boxes are fractions of it, points are per cent of it (`geometry.ts`); the stage is also the
 * CSS container of the game, so that `1cqw` is a hundredth of its width. The hero of the picture needs no drawing: it
 * moves when the game says `react`.
 *
 * Tools, all to be used as they are:
 * - `DragBoard.tsx`: things that are carried, or tapped and put, into places.
 * - `ObjectArt.tsx`: the picture of a toy or thing by its key; `gamePicture(name)` for those of `assets/games/`.
 * - `TapMark.tsx`: shows where a finger is wanted, at a point.
 * - `geometry.ts`: boxes, points, rows, and where a pointer is.
 * - `kit/press.ts`: `usePress` for whatever answers a touch. Two fingers that come together bring no click.
 *
 * Rules that every game keeps:
 * - Everything works by keyboard, and by a click that comes without a pointer. What can be pressed is a button with a
 *   label: the call, or the reply that belongs to it.
 * - One pointer at a time, captured; a second finger changes nothing. What is dragged, wiped or traced has the class
 *   `styles.held` of `game.module.css`: no scrolling, no selection, no menu.
 * - `data-prop` on each thing that can still be used: it glows while the child needs a hint, and the words make room.
 * - Less motion: movements go, marks and sounds stay. Timers, frames and the microphone end with the component.
 * - A game that has passed stays as it is until the child goes on; it may still sound, but calls `act` no more.
 */

import type { ComponentType } from 'preact'
import type { Scene, Spot } from '../../../../../shared/stories/records'
import type { StageKind } from '../../content/gameBoxes'
import type { GameBand } from '../../content/playTables'
import type { FullBox } from './geometry'

/** Plays a tone of so many Hz for so many seconds, 0.22 when absent; `gain` 1 is the usual loudness. */
export type Tone = (frequency: number, seconds?: number, gain?: number) => void

export type HeroMood = 'hop' | 'joy' | 'no'
export type HeroReply = {
  mood: HeroMood
  /** Rises from the hero. */
  mark?: 'heart' | 'note'
  /** 1 when absent. */
  power?: number
}

/** What the scene says about its game; each game takes what it knows. */
export type GameSettings = Pick<Scene, 'parts' | 'objects' | 'want' | 'count' | 'layout'>

export type GameProps = GameSettings & {
  /** The narrator's call: what the child is asked to do. A label for whatever has none of its own. */
  call: string
  /** The texts of the replies, in order. */
  labels: readonly string[]
  /** The line where the scene begins. */
  at: number
  band: GameBand
  /** The address of the scene's picture; none while there is none. */
  art?: string
  /** Where the things of the game stand, and where the hero is. */
  prop: FullBox
  hero: FullBox
  /** The child has done nothing for a while: show where to touch. */
  hint: boolean
  /** Nobody speaks: the microphone may listen. */
  quiet: boolean
  tone: Tone
  /** The hero in the picture answers. */
  react: (reply: HeroReply) => void
  /** How sad the hero looks, 0 to 1; 1 at the start of `comfort`. */
  sadden: (level: number) => void
  /** An answer that opens the way on once its reply was heard. 0: the game is done. */
  act: (index: number) => void
  /** Has a reply said, or with -1 the call; the way on stays shut. */
  say: (index: number) => void
}

/** The game `who` lies over the places of its picture, which do the rest: a touched one is heard and remembered. */
export type WhoProps = {
  art?: string
  spots: readonly Spot[]
  /** The lines of the places that were touched. */
  opened: readonly number[]
  /** The address of a sound now: on this device, else on the media host that is chosen. */
  soundUrl: (id: string) => string
  band: GameBand
  /** The narrator speaks. */
  playing: boolean
}

/** Games by their kind. */
export type Games = Partial<
  Record<Exclude<StageKind, 'route' | 'who'>, ComponentType<GameProps>> & { who: ComponentType<WhoProps> }
>
