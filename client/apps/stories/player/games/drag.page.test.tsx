/*
 * Plays the dragging games in a real browser through GameHost and checks what comes out. The tone,
 * act and say callbacks write to one shared list, so a test compares sounds and answers together
 * with their order. Each game starts with an empty list and is unmounted after its test.
 */
import { render } from 'preact'
import { afterEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { settled } from '../../../../../tests/settled'
import { GameHost } from './GameHost'
import type { GameProps } from './game'

const WIDTH_PX = 360
const root = document.body.appendChild(document.createElement('div'))
// The stage is 360 by 240 px. It needs a real size and container-type, because places are reckoned
// from the stage.
root.style.cssText = `position: relative; width: ${WIDTH_PX}px; height: ${WIDTH_PX / 1.5}px; container-type: size`

type Kind = 'deliver' | 'gift' | 'count' | 'care' | 'sort' | 'tower'
/** What the game answered and which tones it played, in order. */
let answers: string[]

/**
 * The extra props come last in the element, so a case can replace any default, such as the band of
 * 2.
 */
async function play(game: Kind, more: Partial<GameProps>) {
  answers = []
  render(
    <GameHost
      game={game}
      visits={[]}
      call="go on"
      labels={[]}
      at={0}
      band={2}
      hint={false}
      quiet
      tone={(frequency) => answers.push(`${frequency} Hz`)}
      act={(index) => answers.push(`done ${index}`)}
      say={(index) => answers.push(`say ${index}`)}
      {...more}
    />,
    root,
  )
  await settled()
}
afterEach(() => render(null, root))

/**
 * Things are told from places by aria-pressed, which only the things carry.
 */
const things = () => [...root.querySelectorAll<HTMLElement>('button[aria-pressed]')]
const places = () => [...root.querySelectorAll<HTMLElement>('button:not([aria-pressed])')]
/** By keyboard: the thing first, then the place. */
async function put(thing: number, place = 0) {
  // Both buttons are looked up before the first key press. An index without a button is skipped,
  // since focus is optional here, though Enter is still pressed.
  for (const button of [things()[thing], places()[place]]) {
    button?.focus()
    await userEvent.keyboard('{Enter}')
  }
  await settled()
}

/**
 * A move without a second number goes to place 0.
 */
type Case = {
  game: Kind
  with?: Partial<GameProps>
  moves: [thing: number, place?: number][]
  hears: string[]
}

test.each<Case>([
  { game: 'deliver', moves: [[0], [0]], hears: ['770 Hz', 'done 0'] },
  {
    // Nobody wants a third thing of two: then it is the first.
    game: 'gift',
    with: { want: 2, objects: ['ball', 'car'] },
    moves: [[1], [0], [1]],
    hears: ['180 Hz', 'done 1', '705 Hz', 'done 0'],
  },
  {
    game: 'care',
    with: { band: 3 },
    moves: [[1], [0], [2], [1], [2]],
    hears: ['660 Hz', '660 Hz', '523 Hz', 'done 0'],
  },
  {
    game: 'tower',
    with: { band: 4 },
    moves: [[3], [0], [1], [2], [3]],
    hears: ['523 Hz', '587 Hz', '659 Hz', '784 Hz', 'done 0'],
  },
  {
    game: 'sort',
    with: { band: 4, at: 1 },
    moves: [
      [0, 0],
      [0, 3],
      [1, 0],
      [2, 2],
      [3, 1],
    ],
    hears: ['784 Hz', '523 Hz', '659 Hz', '587 Hz', 'done 0'],
  },
])('$game is played by keyboard, and takes only what is right', async ({ game, moves, hears, ...more }) => {
  // The lists must match exactly, so a refused move has to leave no trace. In the tower case ring
  // 3 comes first and adds nothing; the tones start with ring 0. In the gift case a wrong thing
  // does answer, with 180 Hz and 'done 1'.
  await play(game, more.with ?? {})
  for (const [thing, place] of moves) await put(thing, place)
  expect(answers).toEqual(hears)
})

test('a hero who asked for three berries takes them from its plate, too, and leaves the fourth', async () => {
  await play('count', { band: 4, count: 3 })
  // On the plate, left of all that belongs to the hero.
  const plate = () => ({ x: 0.51 * WIDTH_PX, y: 0.67 * (WIDTH_PX / 1.5) })
  // The berries are listed once, before the first drag, so the loop relies on their buttons
  // staying the same elements.
  for (const berry of things()) {
    await userEvent.dragAndDrop(berry, root, { targetPosition: plate() })
    await settled()
  }
  // Four berries are dragged but three were wanted, so the fourth adds neither a tone nor a second
  // 'done 0'.
  expect(answers).toEqual(['523 Hz', '587 Hz', '659 Hz', 'done 0'])
  expect(root.querySelector('output')?.textContent).toBe('3')
  // The three taken are locked, while the one left over can still be picked up.
  expect(things().map((berry) => berry.hasAttribute('disabled'))).toEqual([true, true, true, false])
})
