/*
 * Drives the end of a story through a whole opened book: the rating, the countdown to the next
 * story, series parts, and the goodnight ending. A test opens a book with the props it cares
 * about, brings it to its end by changing props or turning pages, and then reads which buttons are
 * there. The open book lives in one shared variable that the cleanup closes, so a test that opens
 * a second book closes the first itself. Time is moved by hand, so the waits below are exact
 * amounts and not guesses about a slow machine.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pass, settled } from '../../../../../tests/settled'
import { HOUR_MS } from '../../../../core/platform/spans'
import { translate } from '../../../../core/text/catalogue'
import { type OpenedBook, openBook, STORY } from './openBook'

let book: OpenedBook

beforeEach(() => localStorage.clear())
// Closes whichever book was assigned last, then lets pending work finish so that it can't leak
// into the next test.
afterEach(async () => {
  book.close()
  await settled()
})

/**
 * Tap and countdown get separate spies, so a test can tell which of them opened the story. Each
 * call makes new spies with no earlier calls on them.
 */
const after = () => ({ title: 'The slow tram', onOpen: vi.fn(), onAutoOpen: vi.fn() })
/**
 * The part number counts from 1 while the list counts from 0, so part 1 is 'reeds' and the next
 * one is 'reeds-2'.
 */
const series = {
  title: 'Lamps',
  part: 1,
  parts: [
    { id: 'reeds', title: 'One', minutes: 4 },
    { id: 'reeds-2', title: 'Two', minutes: 5 },
  ],
}

test('after the moons comes the next story; a story rated before goes straight there', async () => {
  const onMark = vi.fn(async () => {})
  book = await openBook({ onMark, after: after() })
  await book.change({ ended: true })
  await expect.poll(book.text).toContain(translate('st.rate.ask'))
  await book.press('st.rate.3')
  expect(onMark).toHaveBeenCalledWith({ score: 3 })
  // The rating has to report that it is done before the phases change places.
  await pass(700)
  expect([book.has('st.rate.3'), book.has('st.more.next')]).toEqual([false, true])
  book.close()

  // A stored score makes the end screen start as rated, so here no time has to pass before the
  // next story shows.
  book = await openBook({ onMark, mark: { storyId: 'reeds', score: 2, fav: false }, after: after() })
  await book.change({ ended: true })
  expect([book.has('st.rate.3'), book.has('st.more.next')]).toEqual([false, true])
})

test('the smallest moon asks why, and tells when the answer could not be sent', async () => {
  const onMark = vi.fn(async (patch: object) => {
    // Only the second step fails: the score itself is accepted, and the reasons sent after it are
    // not.
    if ('tags' in patch) throw new Error('offline')
  })
  book = await openBook({ onMark })
  await book.change({ ended: true })
  await book.press('st.rate.1')
  await pass(300)
  expect(book.button('st.rate.send').hasAttribute('disabled')).toBe(true)
  await book.press('st.rate.tag.scary')
  await book.press('st.rate.send')
  await pass(300)
  expect(onMark).toHaveBeenLastCalledWith({ tags: ['scary'], note: undefined })
  const answer = document.querySelector('[role=alert]')
  // After the failure the rating must still stand there, since giving way to the next story would
  // hide the message.
  expect([answer?.textContent, book.has('st.rate.1')]).toEqual([translate('err.network'), true])
})

test('the next story opens by itself after five seconds, unless it is stopped', async () => {
  const next = after()
  const onHush = vi.fn()
  book = await openBook({ autoNext: true, after: next, onHush, playing: true })
  await book.change({ ended: true, playing: false })
  expect(onHush).toHaveBeenCalledTimes(1)
  // 4,900 ms is just short of the five seconds and 5,100 ms just past them, so the pair pins the
  // length of the countdown from both sides.
  vi.advanceTimersByTime(4_900)
  expect(next.onAutoOpen).not.toHaveBeenCalled()
  vi.advanceTimersByTime(200)
  expect(next.onAutoOpen).toHaveBeenCalledTimes(1)
  book.close()

  const onShare = vi.fn()
  const other = after()
  book = await openBook({ autoNext: true, after: other, onShare, playing: true })
  // Two ways to call the countdown off. Sharing is pressed in the header, which stays the book
  // before it opens anything.
  const leaveBy = {
    stop: () => book.button('st.auto.stop').click(),
    share: () =>
      document.querySelector<HTMLElement>(`header [aria-label="${translate('st.share.btn')}"]`)?.click(),
  }
  for (const leave of Object.values(leaveBy)) {
    await book.change({ ended: true, playing: false })
    leave()
    await settled()
    vi.advanceTimersByTime(9_000)
    expect(other.onAutoOpen).not.toHaveBeenCalled()
    // Goes back to a playing story, so the next round meets a fresh end in the same book.
    await book.change({ ended: false, playing: true })
  }
  expect(onShare).toHaveBeenCalledTimes(1)
})

test('the next story waits while a parent holds the lock', async () => {
  const next = after()
  book = await openBook({ autoNext: true, after: next, initialKid: true, playing: true })
  await book.change({ ended: true, playing: false })
  await expect.poll(() => book.has('st.auto.stop')).toBe(true)
  // 3,500 ms run before the hold and 1,000 ms after it. With the 1,400 ms of holding that makes
  // 5,900 ms, past the limit, yet only 4,500 ms count. The last 3,000 ms bring the count to 7,500
  // ms, and the story opens.
  await pass(3_500)
  const lock = document.querySelector(`[aria-label="${translate('st.book.kidExit')}"]`)
  lock?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  await pass(1_400)
  lock?.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))
  await pass(1_000)
  expect(next.onAutoOpen).not.toHaveBeenCalled()
  await pass(3_000)
  expect(next.onAutoOpen).toHaveBeenCalledOnce()
})

test('whoever picks the phone up an hour later finds the next story waiting for a tap', async () => {
  const next = after()
  book = await openBook({ autoNext: true, after: next, playing: true })
  await book.change({ ended: true, playing: false })
  await expect.poll(() => book.has('st.auto.stop')).toBe(true)
  // The clock jumps an hour and stands still there, while the timers go on as before. That is how
  // a phone looks that slept through the countdown.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + HOUR_MS)
  await pass(9_000)
  clock.mockRestore()
  expect([book.has('st.more.next'), book.has('st.auto.stop')]).toEqual([true, false])
  await book.change({ ended: false, playing: true })
  // An end that is already late when it arrives must not start a countdown at all.
  await book.change({ ended: true, playing: false, isLateEnd: true })
  await pass(9_000)
  expect([book.has('st.more.next'), book.has('st.auto.stop')]).toEqual([true, false])
  expect(next.onAutoOpen).not.toHaveBeenCalled()
})

test('turning to the end by hand opens nothing by itself', async () => {
  const next = after()
  book = await openBook({ autoNext: true, after: next, at: 11 })
  // Only the pages move here and the ended prop is never set, so no countdown becomes due.
  while (!book.has('st.play.again')) await book.press('st.book.next')
  vi.advanceTimersByTime(9_000)
  expect(next.onAutoOpen).not.toHaveBeenCalled()
})

test('a series goes on with its next part, also for a child', async () => {
  const onPart = vi.fn()
  // Both a next part and a next story are given, and the part must win. The lock removes the
  // rating but not the card.
  book = await openBook({ s: { ...STORY, series }, onPart, after: after(), initialKid: true })
  await book.change({ ended: true })
  await book.press('st.series.onward')
  expect(onPart).toHaveBeenCalledWith('reeds-2')
})

test('when the evening is over, the book offers to close', async () => {
  book = await openBook({ enough: 2, autoNext: true, after: null })
  await book.change({ ended: true })
  expect([book.has('a11y.close'), book.has('st.play.again')]).toEqual([true, false])
  expect(book.text()).toContain(translate('st.more.done'))
})
