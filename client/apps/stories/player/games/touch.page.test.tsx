/*
 * Plays the touch and drag games with real pointers and keys on a stage of 600 by 400 pixels.
 * Places are given in per cent of that stage and turned into pixels by `at`. Tones and answers go
 * into one list, which `play` empties and which otherwise grows through a test, so most
 * expectations repeat what came before.
 */
import { render } from 'preact'
import { afterEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { Point as Corner } from '../../../../../shared/stories/records'
import { settled } from '../../../../../tests/settled'
import { GameHost } from './GameHost'
import type { GameProps } from './game'
import type { FullBox } from './geometry'

const WIDTH_PX = 600
const root = document.body.appendChild(document.createElement('div'))
root.style.cssText = `position: relative; width: ${WIDTH_PX}px; height: ${WIDTH_PX / 1.5}px; container-type: size`

/** What the game answered and which tones it played, in order. */
let answers: string[]

async function play(game: Parameters<typeof GameHost>[0]['game'], more: Partial<GameProps> = {}) {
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
 * Only what can still be used; a piece that was placed is no longer among them.
 */
const buttons = () => [...root.querySelectorAll<HTMLElement>('button:enabled')]
const at = (x: number, y: number) => ({ x: (x / 100) * WIDTH_PX, y: (y / 100) * (WIDTH_PX / 1.5) })
/**
 * Goes in twenty steps, so that a game sees the way and not just its ends. It returns after the
 * animations, or the next drag could reach for a piece that is still moving.
 */
const drag = async (from: Corner, to: Corner) => {
  await userEvent.dragAndDrop(root, root, {
    sourcePosition: at(...from),
    targetPosition: at(...to),
    steps: 20,
  })
  await settled()
  // What was let go glides into its place.
  await Promise.all(root.getAnimations({ subtree: true }).map(({ finished }) => finished))
}

test('a cloud of mist is wiped off under the empty corner of another', async () => {
  const upper: Corner[] = [
    [0.1, 0.1],
    [0.9, 0.1],
    [0.1, 0.9],
  ]
  const lower: Corner[] = [
    [0.65, 0.65],
    [0.9, 0.65],
    [0.9, 0.9],
    [0.65, 0.9],
  ]
  // The box round the triangle reaches down to 0.9, but its slanted side leaves that corner empty,
  // and there the square lies. Strokes at 75, 75 must therefore get through to the lower cloud.
  await play('wipe', { layout: { clouds: [lower, upper] } })
  await userEvent.click(root, { position: at(75, 75) })
  expect(answers).toEqual([])
  for (const y of [70, 77, 84]) await drag([64, y], [92, y])
  expect(answers).toEqual(['698 Hz'])
  buttons()[0]?.click()
  expect(answers).toEqual(['698 Hz', '738 Hz', 'done 0'])
})

test('a touch strokes the hero once, and so does a key', async () => {
  await play('comfort')
  await userEvent.click(root, { position: at(70, 60) })
  await userEvent.keyboard('{Enter}')
  expect(answers).toEqual(['523 Hz', '587 Hz'])
  await userEvent.keyboard(' ')
  // One press more than is needed: it adds neither a tone nor a second answer.
  await userEvent.keyboard(' ')
  expect(answers).toEqual(['523 Hz', '587 Hz', '659 Hz', 'done 0'])
})

test('a star is led along its road by one finger', async () => {
  await play('trace')
  await drag([8, 55], [57, 55])
  expect(answers).toEqual(['523 Hz', '587 Hz', '659 Hz', '784 Hz', '880 Hz', 'done 0'])
})

test('a piece of a puzzle is carried, or tapped and put, or placed by a key', async () => {
  await play('puzzle', { band: 4, layout: { prop: [0.52, 0.2, 0.4, 0.52] } })
  // Piece 0 waits at about 18, 65 and belongs at 62, 33. Let go at 82, 33, the place of piece 1,
  // it is 20 away where 9 is the limit, so it goes back. At 64, 35 it is about 2.4 away and fits.
  await drag([18, 65], [82, 33])
  expect(answers).toEqual([])
  await drag([18, 65], [64, 35])
  expect(answers).toEqual(['523 Hz'])

  // Piece 1, tapped in the tray and then put by a tap on its place.
  await userEvent.click(root, { position: at(18, 34) })
  await userEvent.click(root, { position: at(82, 33) })
  expect(answers).toEqual(['523 Hz', '587 Hz'])

  for (const piece of buttons()) {
    piece.focus()
    await userEvent.keyboard('{Enter}')
  }
  await expect.poll(() => answers).toEqual(['523 Hz', '587 Hz', '659 Hz', '784 Hz', 'done 0'])
  expect(buttons()).toEqual([])
})

test('a child who looks for a nose in vain is asked again', async () => {
  const nose: FullBox = [0.5, 0.5, 0.1, 0.1]
  await play('body', {
    parts: ['nose', 'tail'],
    labels: ['Where is the tail?', ''],
    layout: { parts: { nose } },
  })
  const [stage] = buttons()
  await userEvent.click(root, { position: at(40, 55) })
  await userEvent.click(root, { position: at(40, 55) })
  // The nose begins at 50, so 47 is a little beside it and still counts, while 40 was a miss. The
  // second miss brought the call again, as `say -1`.
  await userEvent.click(root, { position: at(47, 55) })
  expect(answers).toEqual(['330 Hz', '330 Hz', 'say -1', '660 Hz', 'say 0'])
  expect(stage?.getAttribute('aria-label')).toBe('Where is the tail?')
  // The layout has no box for the tail, and the key finds it all the same.
  await userEvent.keyboard('{Enter}')
  expect(answers.at(-1)).toBe('done 1')
})

test('the oldest turn cards over, and look at two that differ', async () => {
  await play('pair', { band: 4, objects: ['ball', 'car'] })
  const cards = buttons()
  const items = cards.map((card) => [...card.querySelectorAll('img')].at(-1)?.src)
  // The order of the cards isn't known here, so the pictures tell which card matches the first;
  // `others` are the two that match each other.
  const twin = items.lastIndexOf(items[0])
  const others = [1, 2, 3].filter((card) => card !== twin)
  const turn = async (card = 0) => {
    cards[card]?.click()
    await settled()
  }
  await turn(0)
  await turn(others[0])
  // A third card does nothing while two that differ lie open, hence only two tones.
  await turn(twin)
  expect(answers).toEqual(['587 Hz', '697 Hz'])
  // They lie on their faces again.
  await expect.poll(() => turn(others[0]).then(() => answers.length)).toBe(3)
  await turn(others[1])
  await turn(twin)
  await turn(0)
  expect(answers.slice(2)).toEqual(['587 Hz', '697 Hz', '880 Hz', '587 Hz', '697 Hz', '880 Hz', 'done 0'])
})
