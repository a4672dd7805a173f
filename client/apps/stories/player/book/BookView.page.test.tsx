import literata from '@fontsource-variable/literata/files/literata-latin-wght-normal.woff2?url'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { pass, settled } from '../../../../../tests/settled'
import { type OpenedBook, openBook, STORY } from './openBook'
import { readPlaceMarks, savePlaceMark } from './placeMarks'

const FRAME_MS = 1_000 / 60
let book: OpenedBook

beforeEach(() => localStorage.clear())
afterEach(() => book.close())

const pageNow = () => Number(book.folio()?.split(' / ')[0])
const pageCount = () => Number(book.folio()?.split(' / ')[1])

test('a book opens on its cover, and later where it was left', async () => {
  book = await openBook()
  expect(book.has('st.book.read')).toBe(true)
  await book.press('st.book.read')
  expect(book.shown()[0]).toBe(0)
  await book.press('st.book.next')
  const left = book.shown()
  book.close()

  book = await openBook()
  expect(book.has('st.book.read')).toBe(false)
  expect(book.shown()).toEqual(left)
  await book.change({ ended: true })
  expect(readPlaceMarks()).toEqual([])
})

test('the newest forty places are kept', () => {
  for (let story = 0; story < 41; story += 1) savePlaceMark(`story-${story}`, 3, 1)
  const kept = readPlaceMarks()
  expect([kept.length, kept[0]?.[0], kept.at(-1)?.[0]]).toEqual([40, 'story-40', 'story-1'])
  localStorage.setItem('stories.marks', '[["a", "b"], 7, {}]')
  expect(readPlaceMarks()).toEqual([])
})

test('every paragraph comes into view while the pages are turned, however the window is cut', async () => {
  const segments = Array.from({ length: 8 }, () => STORY.segments).flat()
  book = await openBook({ s: { ...STORY, segments }, autoStart: true })
  await pass(1_000)
  const seen = new Set(book.shown())
  while (pageNow() < pageCount()) {
    await book.press('st.book.next')
    for (const segment of book.shown()) seen.add(segment)
  }
  expect(seen.size).toBe(segments.length)
})

test('the page turns with the voice, also inside a paragraph', async () => {
  book = await openBook({ playing: true })
  expect(book.has('st.book.read')).toBe(false)
  await book.change({ line: 4, part: 0 })
  const start = pageNow()
  await book.change({ part: 0.9 })
  expect(pageNow()).toBeGreaterThan(start)
  await book.change({ line: 8, part: 0 })
  expect(book.shown()[0]).toBe(8)
})

test('a page turned by hand takes the voice along and is held until it comes', async () => {
  book = await openBook({ playing: true, line: 0 })
  const last = pageCount()
  while (pageNow() < last) await book.press('st.book.next')
  const [segment, partial] = book.onFrom.mock.lastCall ?? []
  expect([book.shown().includes(segment), partial]).toEqual([true, false])

  await book.change({ line: 1 })
  expect(pageNow()).toBe(last)
  await book.change({ line: segment })
  await book.change({ line: 0 })
  expect(pageNow()).toBe(1)
})

test('the voice starts at the page being read, unless it already rests there', async () => {
  book = await openBook({ autoStart: true })
  await book.press('st.player.play')
  expect(book.onToggle).toHaveBeenCalledTimes(1)
  while (book.shown()[0] !== 8) await book.press('st.book.next')
  await book.press('st.player.play')
  expect(book.onFrom).toHaveBeenLastCalledWith(8, false, 0)
})

test('the voice starts on the page in view also in the midst of a paragraph, and the page stays', async () => {
  book = await openBook({ at: 4, line: 4, part: 0 })
  await book.press('st.book.next')
  expect(book.shown()[0]).toBe(4)
  const chosen = pageNow()
  await book.press('st.player.play')
  const [line, , part = 0] = book.onFrom.mock.lastCall ?? []
  expect([line, part > 0]).toEqual([4, true])
  // A player tells the place it was sent to a little too early.
  await book.change({ playing: true, line: 4, part: part - 0.002 })
  expect(pageNow()).toBe(chosen)
})

test('turning past the last page stops the voice and stays at the end until it starts anew', async () => {
  book = await openBook({ playing: true, line: 11, part: 1 })
  await book.press('st.book.next')
  expect(book.onToggle).toHaveBeenCalledTimes(1)
  await book.change({ part: 0.99 })
  expect(book.has('st.play.again')).toBe(true)
  await book.change({ playing: false })
  await book.change({ playing: true, line: -1, part: 0 })
  expect(book.has('st.play.again')).toBe(false)
  expect(pageNow()).toBe(1)
})

test('the words stay in view when the letters grow or the phone is turned', async () => {
  book = await openBook({ at: 9 })
  const isInView = () => book.shown().includes(9)
  expect(isInView()).toBe(true)
  const before = pageCount()
  await page.viewport(844, 390)
  await pass(400)
  expect([isInView(), pageCount() > before]).toEqual([true, true])
  await page.viewport(390, 844)
  document.documentElement.style.setProperty('--ts', '1.3')
  document.dispatchEvent(new Event('visibilitychange'))
  await pass(400)
  expect([isInView(), pageCount() > before]).toEqual([true, true])
  document.documentElement.style.removeProperty('--ts')
})

test('the lines stay where they are when the voice has been made', async () => {
  book = await openBook({ autoStart: true, status: 'queued', marks: false, ready: false })
  const lay = () => {
    const lines = document.querySelector('[data-segment]:not([inert]) p')
    return [lines?.getBoundingClientRect().toJSON(), lines?.closest('main')?.clientHeight, book.folio()]
  }
  const before = lay()
  await book.change({ status: 'ready', marks: true, ready: true })
  expect(book.has('st.book.say')).toBe(true)
  expect(lay()).toEqual(before)
})

test('a font that comes late moves the pages that are not in view as well', async () => {
  const hushes = Array.from({ length: 60 }, () => ({ text: 'Hush.' }))
  const s = { ...STORY, scenes: [], segments: [...hushes, ...STORY.segments, ...STORY.segments] }
  book = await openBook({ s, autoStart: true })
  await document.fonts.ready
  await pass(1_000)
  const before = pageCount()
  const font = document.head.appendChild(document.createElement('style'))
  const face = `font-family: 'Literata Variable'; src: url('${literata}'); size-adjust: 130%`
  font.textContent = `@font-face { ${face} }`
  const later = async () => {
    await pass(1_000)
    return pageCount()
  }
  await expect.poll(later).not.toBe(before)
  const after = await later()
  book.close()
  book = await openBook({ s, autoStart: true })
  expect(await later()).toBe(after)
  font.remove()
})

test('an Arabic book turns the other way', async () => {
  const text = 'كانت البركة هادئة، وانطفأت المصابيح بين القصب واحدا بعد آخر. '.repeat(6)
  const segments = Array.from({ length: 6 }, () => ({ text }))
  book = await openBook({ s: { ...STORY, lang: 'ar', scenes: [], segments }, autoStart: true })
  const swipe = async (way: number) => {
    const target = document.querySelector('main') ?? expect.fail('no text')
    const at = (x: number) => [new Touch({ identifier: 1, target, clientX: x, clientY: 600 })]
    const fire = (type: string, x: number) =>
      target.dispatchEvent(
        new TouchEvent(type, {
          touches: type === 'touchend' ? [] : at(x),
          changedTouches: at(x),
          bubbles: true,
        }),
      )
    fire('touchstart', 200)
    fire('touchmove', 200 + way / 2)
    fire('touchmove', 200 + way)
    fire('touchend', 200 + way)
    await settled()
  }
  await swipe(90)
  expect(pageNow()).toBe(2)
  expect(book.shown().length).toBeGreaterThan(0)
  await swipe(-90)
  expect(pageNow()).toBe(1)
})

test('one paragraph can be said by itself, and only it is marked', async () => {
  book = await openBook({ autoStart: true })
  const say = document.querySelector<HTMLElement>('[data-segment="1"] button') ?? expect.fail('no say button')
  say.click()
  expect(book.onFrom).toHaveBeenCalledWith(1, true, 0)
  await book.change({ playing: true, partial: true, line: 1, part: 0.5 })
  expect(document.querySelector('[data-segment="1"] button')?.getAttribute('aria-pressed')).toBe('true')
  const inked = [
    ...document.querySelectorAll('[data-segment] p[class*="live"], [data-segment] p[class*="ahead"]'),
  ]
  expect(inked.map((line) => line.closest<HTMLElement>('[data-segment]')?.dataset.segment)).toEqual(['1'])
})

test('each word is marked as its time comes', async () => {
  const times = [0, 0.2, 0.3, 0.55, 0.8]
  const s = { ...STORY, segments: [{ text: 'One lamp went out slowly.' }] }
  book = await openBook({ s, autoStart: true, lineTimes: times, lineMs: 1_000 })
  const start = performance.now()
  await book.change({ playing: true })
  const marks: [word: string | null | undefined, late: number][] = []
  for (let at = 0; at < 1_000; at = performance.now() - start) {
    const word = document.querySelector('[class*="now"]')?.textContent
    if (marks.at(-1)?.[0] !== word) marks.push([word, at - (times[marks.length] ?? 0) * 1_000])
    await vi.advanceTimersByTimeAsync(FRAME_MS)
  }
  expect(marks.map(([word]) => word)).toEqual(['One', 'lamp', 'went', 'out', 'slowly.'])
  for (const [word, late] of marks) expect(Math.abs(late), `${word}`).toBeLessThanOrEqual(FRAME_MS)
})

test('the words rest while the night light covers them, and the pages follow all the same', async () => {
  const isMarking = () => document.querySelector('[class*="now"]') !== null
  book = await openBook({ autoStart: true })
  await book.change({ playing: true })
  expect(isMarking()).toBe(true)
  await book.change({ isCovered: true, line: 8 })
  expect([isMarking(), book.shown()[0]]).toEqual([false, 8])
  await book.change({ isCovered: false })
  expect(isMarking()).toBe(true)
})

test('the touch that lights up a dimmed page presses nothing', async () => {
  book = await openBook({ playing: true, dim: true })
  const pause = book.button('st.player.pause')
  const { x, y, width, height } = pause.getBoundingClientRect()
  const underFinger = () => document.elementFromPoint(x + width / 2, y + height / 2) ?? expect.fail('nothing')
  // A book that has only just opened can't be touched yet.
  await expect.poll(() => underFinger().closest('[data-phase]')).not.toBeNull()
  const layer = underFinger()
  layer.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  await book.change({ dim: false })
  layer.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))
  expect(underFinger()).toBe(layer)
  layer.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await expect.poll(() => pause.contains(underFinger())).toBe(true)
})

test('the night light makes its plan for the evening before the voice starts', async () => {
  const onLight = vi.fn()
  book = await openBook({ onLight })
  await book.press('snd.light')
  const [light = 0] = onLight.mock.invocationCallOrder
  expect(book.onToggle.mock.invocationCallOrder).toEqual([expect.any(Number)])
  expect(book.onToggle.mock.invocationCallOrder[0]).toBeGreaterThan(light)
})
