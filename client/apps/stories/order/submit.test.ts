/*
 * Plays whole orders through the real form, note and submit code, with fake timers, a stubbed
 * storage and a mocked service. A POST gets whatever `ordered` returns, and every other request
 * gets the list in `own`, so a test acts as the service by setting these two. The clock, the
 * storage and the note are shared by the tests; before each one the clock moves on and the note is
 * forgotten.
 */
import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import type { OwnStory } from '../../../../shared/stories/records'
import { DAY_MS, MINUTE_MS } from '../../../core/platform/spans'
import { ApiError, NetError } from '../../../core/request/errors'

/**
 * Nothing clears this map between tests. A missing key must read as null, as in a browser.
 */
const kept = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => kept.get(key) ?? null,
  setItem: (key: string, value: string) => kept.set(key, value),
  removeItem: (key: string) => kept.delete(key),
})
const ordered = vi.fn<() => unknown>()
/** What the family has by now. */
let own: OwnStory[]
// The mock reads `ordered` and `own` only when a request is made, so a test may change them while
// an order is running.
vi.mock('../../../core/request/api', () => ({
  api: async (_path: string, { method }: RequestInit = {}) => (method === 'POST' ? ordered() : own),
}))
vi.mock('../../../core/session/deviceAccount', () => ({ ensureDeviceAccount: async () => {} }))
/**
 * These are loaded dynamically because static imports would run before `localStorage` is stubbed.
 */
const { setToken } = await import('../../../core/session/token')
const { serialStoryId } = await import('../content/heard')
const { openForm } = await import('./draft')
const { forgetOrder, lookForOrdered, noteOrder, orderNote, takeOrdered } = await import('./note')
const { builtInStyleList } = await import('./styleList')
const { placeOrder } = await import('./submit')

let evening = Date.parse('2027-03-01T19:30:00Z')
vi.useFakeTimers()
afterAll(() => void vi.useRealTimers())
beforeEach(() => {
  // The first test plays on 8 March 2027 at 19:30 UTC, the next a week later, so what an earlier
  // test left in the storage is at least days old.
  evening += 7 * DAY_MS
  vi.setSystemTime(evening)
  own = []
  ordered.mockReset()
  forgetOrder()
})

/** A story that is written one minute after this. */
const written = (id: string, at = evening, prevId?: string): OwnStory => ({
  id,
  title: id,
  minutes: 5,
  age: 4,
  lang: 'en',
  mine: true,
  createdAt: new Date(at + MINUTE_MS).toISOString(),
  prevId,
  segments: [],
})

const open = () => openForm({ people: [] }, builtInStyleList(), ['en'])
type Form = ReturnType<typeof open>['form']

/** Ends in the story, or in what went wrong. */
function place(changes: Partial<Form> = {}, isWatched = true) {
  const { form, tries } = open()
  const order = {
    form: { ...form, ...changes },
    heroes: [],
    age: 4,
    people: [],
    guests: { taleId: '', heroes: [] },
    isContinuing: false,
    onPeople() {},
    isWatched: () => isWatched,
  }
  // A failure becomes its text, so a test can await the end late without an unhandled rejection.
  return placeOrder(order, tries).then((story) => story?.id, String)
}

/** The phone lies under the pillow: the page sleeps, and no timer of it runs. */
async function sleep(minutes: number) {
  // The first second lets the order go out. Then the clock jumps without firing timers, and ten
  // more seconds give the look every three seconds its turns. With 5 minutes the clock ends at
  // 5:10 after the evening's start.
  await vi.advanceTimersByTimeAsync(1_000)
  vi.setSystemTime(evening + minutes * MINUTE_MS)
  await vi.advanceTimersByTimeAsync(10_000)
}

const never = new Promise(() => {})

it.each([2, 5, 600])('finds the story when the phone wakes up after %s minutes', async (minutes) => {
  ordered.mockReturnValue(never)
  const end = place()
  // The order must read the empty list before the whale is in it, or the whale would count as an
  // older story.
  await vi.advanceTimersByTimeAsync(0)
  own = [written('whale')]
  await sleep(minutes)
  expect(await end).toBe('whale')
})

it('gives up once the time is over and the service has no story', async () => {
  ordered.mockReturnValue(never)
  const end = place()
  await sleep(5)
  expect(await end).toContain('NetError')
})

it('orders what was typed, though the answer to the order before got lost', async () => {
  ordered.mockReturnValueOnce(never)
  void place({ wish: 'a whale' }, false)
  await sleep(5)
  own = [written('whale')]

  vi.setSystemTime(evening + DAY_MS)
  expect(open()).toMatchObject({ error: '', form: { wish: '' } })
  // The whale is in the list by now, but the wish differs from the noted one, so the fox is
  // ordered all the same.
  ordered.mockReturnValue(written('fox', evening + DAY_MS))
  expect(await place({ wish: 'a fox' })).toBe('fox')
})

it('makes one story of one order that is sent again, and another when it is wished for again', async () => {
  // `true` says that the request was sent, so the story may exist although the answer failed.
  ordered.mockRejectedValueOnce(new NetError(true))
  void place({ wish: 'a whale' }, false)
  await vi.advanceTimersByTimeAsync(10_000)
  own = [written('whale')]
  expect(await place({ wish: 'a whale' })).toBe('whale')
  ordered.mockReturnValue(written('second whale'))
  expect(await place({ wish: 'a whale' })).toBe('second whale')
  // Three attempts make two requests: the second one found the whale in the list and sent nothing.
  expect(ordered).toHaveBeenCalledTimes(2)
})

it('brings back what was refused behind a closed sheet, and still finds the story that was on its way', async () => {
  ordered.mockReturnValueOnce(never)
  void place({ wish: 'a whale' }, false)
  await vi.advanceTimersByTimeAsync(1_000)
  // The wish is another one than the noted one, so even a busy service counts as a refusal here.
  ordered.mockRejectedValueOnce(new ApiError(409, 'Not now', false, 'stories.busy'))
  await place({ wish: 'a fox' }, false)
  own = [written('whale')]
  expect((await lookForOrdered()).story?.id).toBe('whale')
  expect(open().form.wish).toBe('a fox')
  // A form that was brought back is handed out once.
  expect(open().form.wish).toBe('')
})

it('goes on from the part that was written while the app was closed, whatever else the family has ordered', () => {
  // Both later stories are new to this note; only `prevId` tells which one continues the serial.
  noteOrder([written('part one', evening - DAY_MS)], { ...open().form, serial: 'part one' })
  vi.setSystemTime(evening + 5 * MINUTE_MS)
  takeOrdered([written('of the father'), written('part two', evening, 'part one')])
  expect(serialStoryId()).toBe('part two')
})

it('waits for its own story, though the other parent has just ordered one', async () => {
  // Created 90 seconds before the order, since `written` adds a minute to the 150 seconds
  // subtracted here.
  own = [written('of the father', evening - 150_000)]
  ordered.mockReturnValue(new Promise((done) => setTimeout(() => done(written('of the mother')), 60_000)))
  const end = place()
  await vi.advanceTimersByTimeAsync(90_000)
  expect(await end).toBe('of the mother')
})

it('goes along to another account of the family, and is nobody else’s business', () => {
  const tokenOf = (account: string) => btoa(`${account}:1`)
  setToken(tokenOf('device'))
  noteOrder([], open().form)
  setToken(tokenOf('anna'))
  expect(orderNote()).toBeDefined()
  // The session has ended, and nothing was cleared away yet.
  setToken(null)
  // Unlike the change from device to anna, this one has a signed-out moment in between, and the
  // note doesn't survive it.
  setToken(tokenOf('neighbour'))
  expect(orderNote()).toBeUndefined()
  setToken(null)
})
