/*
 * Runs createVoice on a real store under fake timers, so that playback moves only as far as a test
 * advances the clock. The first tests use a fake engine and check places, line ends and notes in
 * the state. The later ones put the native track over a player that answers late, and look at what
 * the phone itself does; they advance time asynchronously, so that promises settle between the
 * timers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { createStore } from '../../../core/platform/store'
import { DEFAULT_CASTING } from './casting'
import { fakeEngine } from './engine/fakeEngine'
import { latePlayer } from './engine/latePlayer'
import { openNativeTrack } from './engine/nativeTrack'
import { change, NOWHERE, type PlayerState } from './state'
import { createVoice, type VoicePorts } from './voice'

const story: Story = { id: 'owl', title: 'The owl', minutes: 4, age: 4, lang: 'en', segments: [] }
const track = (id: string, marks: number[], ms: number): AudioTrack => ({
  ...DEFAULT_CASTING,
  id,
  status: 'ready',
  marks,
  ms,
})

function start(first: AudioTrack, open?: VoicePorts['open']) {
  const engine = fakeEngine()
  const state = createStore<PlayerState>({
    story,
    track: first,
    casting: DEFAULT_CASTING,
    isMissing: false,
    span: NOWHERE,
    isPartial: false,
    speed: 1,
  })
  // createVoice opens nothing by itself; the first follow does, from the track already in the
  // store.
  const voice = createVoice(state, { isNextPlanned: () => false, onError() {}, open: open ?? engine.open })
  voice.follow()
  const read = (next: AudioTrack) => {
    // The store must change first, because follow takes the narration from there.
    change(state, { track: next })
    voice.follow()
  }
  return { voice, state, engine, read }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const papa = track('papa', [0, 2_000, 6_000], 12_000)
const granny = track('granny', [1_000, 5_000, 9_000], 12_000)

it('goes on at the same place when another voice takes over, and not before', () => {
  const { voice, state, read } = start(papa)
  voice.from(1, false, 0.5)
  voice.leavePlace()
  vi.advanceTimersByTime(5_000)
  expect(state.get().playback).toMatchObject({ playing: false, at: 4 })
  read(granny)
  expect(state.get().playback).toMatchObject({ playing: true, at: 7 })
  expect(state.get().span).toMatchObject({ line: 1, part: 0.5 })
})

it('leaves a paused story at the start of its new voice', () => {
  const { voice, state, read } = start(papa)
  // Nothing is playing, so no place is noted and the new voice has nothing to go on from.
  voice.leavePlace()
  read(granny)
  expect(state.get().playback).toMatchObject({ playing: false, at: 0 })
})

it('starts within the last line before the length is known', () => {
  const { voice, state } = start(papa)
  expect(state.get().playback?.len).toBe(0)
  // With no length from the player, the 12 seconds of the track count: the last line runs from 6
  // to 12, and its half is at 9.
  voice.from(2, false, 0.5)
  expect(state.get().playback?.at).toBe(9)
})

it('says one line and stops just before the next, at any speed', () => {
  const { voice, state } = start(papa)
  voice.setSpeed(1.2)
  voice.from(1, true)
  expect(state.get().isPartial).toBe(true)
  vi.advanceTimersByTime(3_920 / 1.2 - 5)
  expect(state.get().playback?.playing).toBe(true)
  vi.advanceTimersByTime(10)
  expect(state.get()).toMatchObject({ isPartial: false, playback: { playing: false } })
  expect(state.get().playback?.at).toBeCloseTo(5.92, 1)
})

it('tells of a new line within a frame of its beginning, without waiting for a report', () => {
  const { voice, state } = start(papa)
  voice.play()
  vi.advanceTimersByTime(1_999)
  expect(state.get().span.line).toBe(0)
  vi.advanceTimersByTime(8)
  expect(state.get().span.line).toBe(1)
})

it('knows at any moment how much of the line was said', () => {
  const { voice, state } = start(papa)
  voice.from(1, false)
  const told = state.get()
  vi.advanceTimersByTime(100)
  // The very same object: the next report of the place is due only after 250 ms. partNow asks the
  // handle instead, and 100 of 4,000 ms is 0.025.
  expect(state.get()).toBe(told)
  expect(voice.partNow()).toBeCloseTo(100 / 4_000, 5)
})

it('speaks no longer of a lost connection once the voice reads', () => {
  const { voice, state } = start(papa)
  voice.play()
  change(state, { note: 'The copy was not saved' })
  vi.advanceTimersByTime(3_000)
  // A note that comes up during playback stays; only the step from silence to playing clears it.
  expect(state.get().note).toBe('The copy was not saved')
  voice.pause()
  change(state, { note: 'No connection' })
  voice.play()
  expect(state.get().note).toBeUndefined()
})

it('keeps playing when the story is read again from the service', () => {
  const { state, engine, read } = start(papa)
  change(state, { story: { ...story, drawing: true } })
  // A copy with the same id and version gives the same key, so the open narration isn't touched. A
  // new version changes the key, and the same id is opened again.
  read({ ...papa })
  expect(engine.opened).toEqual(['papa'])
  read({ ...papa, v: 2 })
  expect(engine.opened).toEqual(['papa', 'papa'])
})

/** On a phone whose player hears and answers late; the first line was just said alone. */
async function startOnPhone() {
  const phone = latePlayer(60)
  const opened = start(track('papa', [0, 5_000, 10_000, 20_000, 30_000], 60_000), (options) =>
    openNativeTrack(options, phone.player),
  )
  opened.voice.from(0, true)
  // The line stops at 4.92 seconds; the rest of the time lets the slow player obey the pause.
  await vi.advanceTimersByTimeAsync(5_500)
  expect(phone.state()).toMatchObject({ playing: false, at: expect.closeTo(4.9, 0) })
  return { ...opened, phone }
}

it.each([0, 10, 40, 70, 100, 130])('says the last of two lines touched %i ms apart', async (apartMs) => {
  const { voice, phone } = await startOnPhone()
  voice.from(2, true)
  await vi.advanceTimersByTimeAsync(apartMs)
  voice.from(3, true)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(phone.state()).toMatchObject({ playing: true, at: expect.closeTo(21, 0) })
})

it('says a line that is touched while the one before ends', async () => {
  const { voice, phone } = await startOnPhone()
  voice.from(1, true)
  await vi.advanceTimersByTimeAsync(4_750)
  while (phone.state().at < 9.93) await vi.advanceTimersByTimeAsync(1)
  voice.from(3, true)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(phone.state()).toMatchObject({ playing: true, at: expect.closeTo(21, 0) })
})

it('doesn’t take the end of the last line, said alone, for the end of the story', async () => {
  const { voice, state, phone } = await startOnPhone()
  let hasEnded = false
  state.on(() => {
    // Latched, so that an end reported only for a moment is noticed too.
    hasEnded ||= Boolean(state.get().playback?.ended)
  })
  for (const _time of ['once', 'again']) {
    voice.from(4, true)
    await vi.advanceTimersByTimeAsync(1_000)
    expect(phone.state()).toMatchObject({ playing: true, at: expect.closeTo(31, 0) })
    // The last line lasts from 30 to 60 seconds, so it is over by now, yet the state must not have
    // told of an end.
    await vi.advanceTimersByTimeAsync(30_000)
    expect([phone.state().playing, hasEnded]).toEqual([false, false])
  }
  // Now the last line is read again without being a single one, so this time its end is the
  // story's.
  voice.toggle()
  await vi.advanceTimersByTimeAsync(1_000)
  expect(phone.state()).toMatchObject({ playing: true, at: expect.closeTo(31, 0) })
  await vi.advanceTimersByTimeAsync(31_000)
  expect(hasEnded).toBe(true)
})
