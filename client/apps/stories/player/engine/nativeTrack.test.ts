/*
 * Drives openNativeTrack against a fake native player, with the clock and the answers in the
 * test's hands. The tests send wishes through the track, let the player report or answer late, and
 * then check which commands went out and which states came back. Most of them turn on the time
 * between a wish and its answer, when reports still tell of the past.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { StoryPlayerPlugin, StoryPlayerState } from '../../../../core/platform/native/storyPlayer'
import { ApiError } from '../../../../core/request/errors'
import { setupCdnChoice } from '../../media/cdn'
import { openNativeTrack } from './nativeTrack'
import type { PlaybackState, TrackOptions } from './track'

/** A native player that answers `play` only when the test says so. */
function fakePlayer() {
  const calls: [string, unknown][] = []
  let listener: (state: StoryPlayerState) => void = () => {}
  // The pending play calls in order, so that a test can resolve or reject each when it likes.
  const plays: { resolve: () => void; reject: (error: unknown) => void }[] = []
  const note = (name: string) => async (options?: unknown) => {
    calls.push([name, options])
  }
  const player: StoryPlayerPlugin = {
    play(options) {
      calls.push(['play', options])
      return new Promise((resolve, reject) => plays.push({ resolve, reject }))
    },
    toggle: note('toggle'),
    seek: note('seek'),
    rate: note('rate'),
    hush: note('hush'),
    stop: note('stop'),
    prefetch: note('prefetch'),
    save: note('save'),
    drop: note('drop'),
    turn: note('turn'),
    pin: note('pin'),
    light: note('light'),
    state: async () => ({ key: '', playing: false, at: 0, len: 0, ended: false }),
    async addListener(_event, heard) {
      listener = heard
      return { remove: async () => {} }
    },
  }
  return {
    player,
    plays,
    // The key matches audio a7 in version 3, which open asks for; the track ignores reports under
    // another key.
    report: (state: Partial<StoryPlayerState>) =>
      listener({ key: 'a7-3', playing: true, at: 0, len: 60, ended: false, ...state }),
    sent: (name: string) => calls.filter(([called]) => called === name).map(([, options]) => options),
  }
}

const states: PlaybackState[] = []
const errors: unknown[] = []
const open = (native: ReturnType<typeof fakePlayer>, options: Partial<TrackOptions> = {}) =>
  openNativeTrack(
    {
      audioId: 'a7',
      version: 3,
      title: 'The owl',
      onState: (state) => states.push(state),
      onError: (error) => errors.push(error),
      ...options,
    },
    native.player,
  )
/**
 * Lets waiting promises and timers that are due run, without moving the clock.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  vi.useFakeTimers()
  states.length = 0
  errors.length = 0
})
afterEach(() => vi.useRealTimers())

it('goes to the newest of the jumps that were asked for while the voice was starting', async () => {
  const native = fakePlayer()
  const track = open(native)
  track.from(12)
  await settle()
  track.from(30)
  // The player speaks of 12, but the wish for 30 is still open, so the track goes on showing 30.
  native.report({ at: 12 })
  expect(states.at(-1)).toMatchObject({ at: 30, wait: true })
  // The player last told of 12, which is 18 seconds from the wish and more than the one second
  // that passes as near, so a single seek follows.
  native.plays[0]?.resolve()
  await settle()
  expect(native.sent('play')).toEqual([expect.objectContaining({ key: 'a7-3', from: 12, soft: true })])
  expect(native.sent('seek')).toEqual([{ at: 30 }])
  expect(states.at(-1)?.wait).toBe(false)
})

it('plans white noise only while no other story is going to follow', async () => {
  let isNextPlanned = true
  const native = fakePlayer()
  const track = open(native, { isNextPlanned: () => isNextPlanned })
  track.play()
  await settle()
  // The failure clears the wish, and the next play sends a new request. That request asks
  // isNextPlanned again, which is why the option is a function.
  native.plays[0]?.reject({ code: 'http-403' })
  await settle()
  isNextPlanned = false
  track.play()
  await settle()
  const noises = native.sent('play').map((sent) => (sent as { noise: unknown }).noise)
  expect(noises).toEqual([null, expect.objectContaining({ level: 0.3, minutes: 30, fade: 10 })])
})

it('says what went wrong, but not that another story took its place', async () => {
  const native = fakePlayer()
  const track = open(native)
  track.play()
  await settle()
  // This code means that another narration took over, so the track stops waiting but raises no
  // error.
  native.plays[0]?.reject({ code: 'replaced' })
  await settle()
  expect(errors).toEqual([])
  track.play()
  await settle()
  // The status in the code comes back as that of the ApiError.
  native.plays[1]?.reject({ code: 'http-404' })
  await settle()
  expect(errors).toEqual([expect.any(ApiError)])
  expect(errors[0]).toMatchObject({ status: 404 })
  expect(states.at(-1)?.wait).toBe(false)
})

it('falls silent when it was closed while the voice was starting', async () => {
  const native = fakePlayer()
  const track = open(native)
  track.play()
  await settle()
  // The player has neither answered nor reported yet, so close itself sends no stop. The one stop
  // comes when the late answer finds the track closed.
  track.close()
  const told = states.length
  native.plays[0]?.resolve()
  await settle()
  expect(native.sent('stop')).toHaveLength(1)
  expect(states).toHaveLength(told)
})

it('pauses although the player once gave no answer, and stays paused when it is told twice', async () => {
  const native = fakePlayer()
  const track = open(native)
  native.report({ at: 10 })
  // With no answer from here on, each question runs into its limit of one second, and the last
  // report decides instead: playing, so one toggle is due.
  native.player.state = () => new Promise(() => {})
  track.pause()
  // Both calls put down the same wish. The first turn carries it out and clears it, and the second
  // finds nothing left to do.
  track.pause()
  await vi.advanceTimersByTimeAsync(1_000)
  expect(native.sent('toggle')).toHaveLength(1)
  // Now the last report says paused, which is what the next pause wants; a toggle here would start
  // the voice again.
  native.report({ at: 11, playing: false })
  track.pause()
  await vi.advanceTimersByTimeAsync(1_000)
  expect(native.sent('toggle')).toHaveLength(1)
})

it('tells the position between two reports', () => {
  const native = fakePlayer()
  const track = open(native)
  track.rate(1.2)
  native.report({ at: 10 })
  vi.advanceTimersByTime(500)
  // Half a second at speed 1.2 adds 0.6 to the reported 10.
  expect(track.now()).toBeCloseTo(10.6, 3)
  // A report about another narration must not move this one.
  native.report({ key: 'another-1', at: 50 })
  expect(track.now()).toBeCloseTo(10.6, 3)
})

it('stays where it was sent until the player has noticed', async () => {
  const native = fakePlayer()
  const track = open(native)
  native.report({ at: 10 })
  track.from(40)
  await settle()
  // Still far from 40 and within the 1.5 seconds a jump may take to settle, so the old place is
  // not shown.
  native.report({ at: 10.2 })
  expect(states.at(-1)?.at).toBe(40)
  // Within 0.6 of the goal, so the jump counts as landed. Without this report, 41 would still be
  // held back to 40.
  native.report({ at: 40.2 })
  native.report({ at: 41 })
  expect(states.at(-1)?.at).toBe(41)
})

it('goes on with what the player still holds, unless that is over', async () => {
  const native = fakePlayer()
  open(native)
  // An end heard before the track holds the narration passes on just the noise, and the place
  // stays at 0.
  native.report({ at: 60, playing: false, ended: true, noise: 9_000 })
  expect(states.at(-1)).toMatchObject({ at: 0, ended: false, noise: 9_000 })
  native.report({ at: 30, playing: false })
  expect(states.at(-1)).toMatchObject({ at: 30, ended: false })
})

it('has the file sent from another host when one is down, but not when the file is gone', async () => {
  vi.stubGlobal('navigator', { onLine: false })
  vi.stubGlobal('fetch', async () => new Response())
  setupCdnChoice({ stories: [], cdns: ['https://one.example', 'https://two.example'] })
  const native = fakePlayer()
  const track = open(native)
  // Keeps the part of each address from the first ampersand on, which is undefined where there is
  // none.
  const hosts = () => native.sent('play').map((sent) => /&.*/.exec((sent as { url: string }).url)?.[0])
  track.play()
  await settle()
  // A failure without a status leads to the next host, whereas the 404 below ends the search and
  // is reported.
  native.plays[0]?.reject({ message: 'timed out' })
  await settle()
  expect(hosts()).toEqual([undefined, '&cdn=1'])
  native.plays[1]?.reject({ code: 'http-404' })
  await settle()
  expect(errors).toEqual([expect.objectContaining({ status: 404 })])
  expect(hosts()).toHaveLength(2)
  vi.unstubAllGlobals()
})
