/*
 * Plays the sound games in a real browser and writes down, in one list, their tones, answers and
 * requests to speak, so that the order between them is checked too. `heard` empties that list, and
 * each expectation therefore covers only what came since the last one. Where time matters a test
 * fakes just the clocks it names and moves them by hand; clicks and keys stay real.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { pass, settled } from '../../../../../tests/settled'
import { GameHost } from './GameHost'
import type { GameProps, WhoProps } from './game'
import { Who } from './Who'

const root = document.body.appendChild(document.createElement('div'))
root.style.cssText = 'position: relative; width: 390px; height: 260px; container-type: size'

/** What the game answered and which tones it played, in order. */
let answers: string[]
beforeEach(() => {
  answers = []
})
// Unmounting comes before the real clock returns, so that a game clears its timers on the clock
// that they were set on.
afterEach(() => {
  render(null, root)
  vi.useRealTimers()
})

async function play(game: 'shake' | 'echo' | 'loud' | 'note', more: Partial<GameProps> = {}) {
  render(
    <GameHost
      game={game}
      visits={[]}
      call="play"
      labels={[]}
      at={0}
      band={2}
      hint={false}
      quiet
      tone={(frequency) => answers.push(`${Math.round(frequency)} Hz`)}
      act={(index) => answers.push(`done ${index}`)}
      say={(index) => answers.push(`say ${index}`)}
      {...more}
    />,
    root,
  )
  await settled()
}
const button = (label = 'play') =>
  root.querySelector<HTMLElement>(`[aria-label="${label}"]`) ?? expect.fail(`no button ${label}`)
const heard = () => answers.splice(0)

test('the keys walk over the bars, and the fourth beat is the answer', async () => {
  await play('echo', { objects: ['ball', 'xylophone'] })
  // Five key presses, as the spaces count too. They strike every second bar and wrap round: bars
  // 0, 2, 4, 1, 3 of `BAR_NOTES`. The answer is written before the tone of the same beat, and the
  // fifth beat gives no second one.
  button().focus()
  await userEvent.keyboard('{Enter} {Enter} {Enter}')
  expect(heard()).toEqual(['523 Hz', '659 Hz', '880 Hz', 'done 0', '587 Hz', '784 Hz'])
})

test('a rattle sounds once for a tap, and as it swings', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  vi.advanceTimersByTime(100)
  await play('shake')
  await userEvent.click(button())
  expect(heard()).toEqual(['done 0', '949 Hz'])
  await userEvent.click(button())
  expect(heard()).toEqual(['884 Hz'])
  // The clock then stands still during all twenty steps of the drag, which leaves room for one
  // sound.
  vi.advanceTimersByTime(100)
  await userEvent.dragAndDrop(button(), root, { targetPosition: { x: 380, y: 130 }, steps: 20 })
  // However far it swings in no time at all.
  expect(heard()).toHaveLength(1)
})

test('the oldest are asked for a quiet sound after the loud one', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  await play('loud', { band: 4 })
  // No time passes between the hits, so `beat` counts an energy of 1, 2 and 3, and only the third
  // reaches the 2.1 of a loud one. That is half of the task: the game speaks and isn't done.
  for (let hit = 0; hit < 3; hit += 1) {
    button().click()
    await settled()
  }
  expect(heard()).toEqual(['156 Hz', '156 Hz', 'say 1', '156 Hz'])
})

test('a tune is sung once more after the narrator, and again after a wrong note, until it is found', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await play('note', { band: 4, quiet: false })
  await pass(3_500)
  const tune = heard()
  expect(tune).toHaveLength(3)
  // The same game is rendered again with another `quiet`, so it keeps its tune, which is a matter
  // of chance and known only from what was heard.
  await play('note', { band: 4, quiet: true })
  await pass(2_000)
  expect(heard()).toEqual(tune)

  const bars = ['523 Hz', '587 Hz', '659 Hz', '784 Hz', '880 Hz']
  const [first = '', second = '', third = ''] = tune
  const strike = async (note: string) => {
    button(`play ${bars.indexOf(note) + 1}`).click()
    await settled()
  }
  await strike(first)
  // Surely a wrong note, since a tune never has the same note twice in a row. After it the tune
  // has to be struck from its beginning.
  await strike(first)
  await pass(2_500)
  expect(heard()).toEqual([first, first, ...tune])
  await strike(first)
  await strike(second)
  await strike(third)
  expect(heard()).toEqual([...tune, 'done 0'])
})

test('somebody calls until it is found, then the next one does', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  const spots: WhoProps['spots'] = [
    { film: 'pond', box: [0, 0, 0.5], sfx: 'frog', line: 1 },
    { film: 'stone', box: [0.5, 0, 0.5], sfx: 'lizard' },
    { id: 'tock', box: [0, 0.5, 0.5], line: 3, main: true },
  ]
  const listen = async (more: Partial<WhoProps>) => {
    // Writes down whose sound is asked for, which is how the test knows who calls.
    const soundUrl = (id: string) => {
      answers.push(id)
      return 'data:audio/wav;base64,'
    }
    render(<Who spots={spots} opened={[]} soundUrl={soundUrl} band={3} playing={false} {...more} />, root)
    await settled()
  }
  const opened = [1]
  await listen({ playing: true })
  await pass(1_300)
  expect(heard()).toEqual([])
  await listen({})
  await pass(1_300)
  expect(heard()).toEqual(['frog'])
  await pass(27_000)
  expect(heard()).toEqual(Array(5).fill('frog'))
  await listen({ opened })
  await pass(1_300)
  expect(heard()).toEqual(['tock'])
  render(null, root)
  await listen({ band: 4 })
  await pass(1_300)
  expect(heard()).toEqual(['tock'])
})
