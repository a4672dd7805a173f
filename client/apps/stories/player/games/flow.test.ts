/*
 * Drives whole runs of the flow with fake time and a narrator played by the test. Each run starts
 * in its first scene with the call already asked for; the test then touches or acts, reports the
 * voice through `hear` or `narrate`, and looks at the state and at the lines collected in `said`.
 * Timers belong to the flow, so waiting for hints, recalls and limits means advancing the clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Scene, Spot } from '../../../../../shared/stories/records'
import { createFlow, playScenes } from './flow'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const LINES = 20
const spot = (line?: number, more: Partial<Spot> = {}): Spot => ({
  film: `film-${line}`,
  box: [0, 0, 0.5],
  line,
  ...more,
})

/** A run with a narrator who takes as long as the test wants. */
function play(scenes: Scene[], { ready = true, lines = LINES } = {}) {
  const said: number[] = []
  const ports = { hush: vi.fn(), onPassed: vi.fn(), onProgress: vi.fn(), onStep: vi.fn(), onEnd: vi.fn() }
  const flow = createFlow(playScenes({ scenes }), LINES, { ...ports, say: (line) => said.push(line) })
  const hear = (playing: boolean, line = said.at(-1) ?? -1) => flow.hear({ playing, line, ready, lines })
  // Tells the flow whether a narration is ready before the first line is asked for; the gate later
  // picks its time limit from that.
  hear(false)
  flow.start()
  return {
    ...ports,
    flow,
    said,
    hear,
    /** The narrator says the last line that was asked for, to its end. */
    narrate() {
      // Both calls are needed: the first marks the gate's line as heard, the second, with the
      // voice silent again, lets the gate open.
      hear(true)
      hear(false)
    },
    now: () => flow.state.get(),
    // Scenes are sorted by `at`, so tests compare the line where a scene begins, not its index.
    scene: () => {
      const { step } = flow.state.get()
      return typeof step === 'number' ? flow.scenes[step]?.at : step
    },
  }
}

const HIDE: Scene = { at: 0, game: 'hide', spots: [spot(1, { main: true }), spot(2)] }

it('opens the way on when the answer was heard, and not before', () => {
  const run = play([HIDE])
  run.narrate()
  const [main, other] = HIDE.spots ?? []
  if (!main || !other) throw new Error('no spots')
  run.flow.touchSpot(other, false)
  run.narrate()
  expect(run.now().canNext).toBe(false)
  run.flow.touchSpot(main, false)
  run.hear(true)
  // A second touch during the reply asks for the line again but keeps the same gate, so the end of
  // the voice still opens it.
  run.flow.touchSpot(main, false)
  expect(run.now().canNext).toBe(false)
  run.hear(false)
  expect([run.now().canNext, run.now().opened]).toEqual([true, [2, 1]])
  run.flow.touchSpot(main, false)
  expect(run.now().canNext).toBe(true)
})

it.each([
  ['a voice that never comes', {}, 12_000],
  ['no narration', { ready: false }, 2_500],
  ['a reply that the narration lacks', { lines: 1 }, 2_500],
])('with %s the way on opens all the same', (_, narration, ms) => {
  const run = play([{ at: 0, game: 'count', replies: [1] }], narration)
  run.flow.act(0)
  vi.advanceTimersByTime(ms - 10)
  expect(run.now().canNext).toBe(false)
  vi.advanceTimersByTime(10)
  expect(run.now().canNext).toBe(true)
})

it('waits for a film as well as for the voice, and lets a touched thing sound first', () => {
  const main = spot(1, { main: true, sfx: 'boom' })
  const run = play([{ at: 0, spots: [main] }])
  run.flow.touchSpot(main, true)
  expect(run.said).toEqual([0])
  vi.advanceTimersByTime(700)
  run.narrate()
  expect([run.said, run.now().canNext]).toEqual([[0, 1], false])
  run.flow.filmEnded(main)
  expect(run.now().canNext).toBe(true)
})

it('shows an idle child the place after 6 s and calls it again after 15 s, twice at most', () => {
  const run = play([HIDE])
  // While the voice plays, neither the hint nor the recall timer runs; both start from zero when
  // it stops.
  run.hear(true)
  vi.advanceTimersByTime(60_000)
  expect([run.now().isHinting, run.said]).toEqual([false, [0]])
  run.hear(false)
  vi.advanceTimersByTime(6_000)
  expect(run.now().isHinting).toBe(true)
  vi.advanceTimersByTime(9_000)
  expect(run.said).toEqual([0, 0])
  run.narrate()
  vi.advanceTimersByTime(60_000)
  // Three hints are one shown place and two recalls; the second recall uses up the limit.
  expect([run.said, run.onProgress.mock.lastCall?.[0].gameHints]).toEqual([[0, 0, 0], 3])
  run.flow.touch()
  expect(run.now().isHinting).toBe(false)
  vi.advanceTimersByTime(60_000)
  // The touch resets the recall count, so two more calls follow, at 15 s and 30 s: 3 + 2 = 5.
  expect(run.said).toHaveLength(5)
})

it('helps a child who beats a drum on and on without getting anywhere', () => {
  const run = play([{ at: 0, game: 'loud', replies: [1, 2] }])
  run.narrate()
  const hintedAt: number[] = []
  for (let second = 1; second <= 15; second += 1) {
    // In a `loud` scene a touch does not restart the timers, so the hint still comes at 6 s and
    // the recall at 15 s.
    run.flow.touch()
    vi.advanceTimersByTime(1_000)
    if (run.now().isHinting) hintedAt.push(second)
  }
  expect([hintedAt[0], hintedAt.at(-1), run.said]).toEqual([6, 15, [0, 0]])
  run.flow.remark(1)
  expect(run.now().isHinting).toBe(false)
})

it('goes down the road that was chosen last, and on from where the roads meet', () => {
  const fork: Scene = { at: 0, game: 'route', replies: [1, 2], targets: [3, 5, 7] }
  const branches = [3, 5].map((at): Scene => ({ at, game: 'wipe', replies: [at + 1] }))
  const run = play([...branches, { at: 7, game: 'wipe' }, fork])
  run.flow.act(0)
  run.narrate()
  expect(run.now().canNext).toBe(true)
  run.flow.act(1)
  expect(run.now().canNext).toBe(false)
  run.narrate()
  run.flow.next()
  // This second tap does nothing, because scene 5 has just been entered and is still shut.
  run.flow.next()
  expect([run.scene(), run.said]).toEqual([5, [0, 1, 2, 5]])
  run.flow.act(0)
  run.narrate()
  run.flow.next()
  expect([run.scene(), run.onPassed.mock.calls.flat()]).toEqual([7, ['route', 'wipe']])

  const { targets: _, ...short } = { ...fork }
  // Without a third target the roads never meet: after the branch at 3 the story ends, although
  // the scene at 5 comes next in order.
  const lost = play([{ ...short, targets: [3] }, ...branches])
  lost.flow.act(0)
  lost.narrate()
  lost.flow.next()
  lost.flow.act(0)
  lost.narrate()
  lost.flow.next()
  expect([lost.scene(), lost.onEnd.mock.calls.length]).toEqual(['end', 1])
})

it('lets a child pass a scene that asks nothing, and answers a found place without words with the call', () => {
  // Having no line, this main spot falls back to its scene's `at`, hence the second 3 in `said`.
  const wordless = spot(undefined, { main: true })
  const run = play([
    { at: 0, game: 'juggle' },
    { at: 1, spots: [spot(2)] },
    { at: 3, spots: [wordless] },
  ])
  for (let scene = 0; scene < 2; scene += 1) run.flow.next()
  expect([run.scene(), run.now().canNext]).toEqual([3, false])
  run.flow.touchSpot(wordless, false)
  run.narrate()
  run.flow.next()
  expect([run.scene(), run.said]).toEqual(['end', [0, 1, 3, 3]])
})

it('leaves a child in peace at a fork without roads', () => {
  const run = play([{ at: 0, game: 'route' }])
  // Opening the way on also stops the hint and recall timers.
  run.flow.letPass()
  vi.advanceTimersByTime(60_000)
  expect([run.said, run.now().isHinting]).toEqual([[0], false])
})

it('takes the wrong gift for no answer', () => {
  const run = play([{ at: 0, game: 'gift', replies: [1] }])
  run.narrate()
  // Gift 1 has no reply, so nothing is said and no gate is armed; only index 0 counts as the main
  // answer.
  run.flow.act(1)
  expect(run.said).toEqual([0])
  run.flow.act(0)
  run.narrate()
  expect([run.said, run.now().canNext]).toEqual([[0, 1], true])
})
