import { afterEach, beforeEach, expect, test } from 'vitest'
import { pass, settled } from '../../../../../tests/settled'
import { HOLD_MS } from '../../../../kit/hold'
import { type OpenedBook, openBook } from './openBook'

let book: OpenedBook

beforeEach(() => localStorage.clear())
afterEach(async () => {
  book.close()
  await settled()
})

const lock = () => book.button('st.book.kidExit')
const press = (type: string) => lock().dispatchEvent(new PointerEvent(type, { bubbles: true }))

test('a child cannot leave a locked book, a parent can', async () => {
  book = await openBook({ autoStart: true })
  book.button('st.book.how').focus()
  await book.press('st.book.how')
  await pass(300)
  await book.press('st.book.kid')
  await pass(300)
  expect(book.onKid).toHaveBeenLastCalledWith(true)
  expect([book.has('a11y.back'), book.has('st.book.how')]).toEqual([false, false])
  expect(document.activeElement?.tagName).toBe('MAIN')

  for (let step = 0; step < 3; step += 1) {
    history.back()
    await pass(100)
  }
  expect([book.has('st.book.kidExit'), book.onClose.mock.calls.length]).toEqual([true, 0])

  press('pointerdown')
  await pass(HOLD_MS - 200)
  press('pointerup')
  await pass(400)
  expect(book.has('st.book.kidExit')).toBe(true)

  press('pointerdown')
  await pass(HOLD_MS + 200)
  expect(book.onKid).toHaveBeenLastCalledWith(false)
  expect(book.has('a11y.back')).toBe(true)
})

test('while the voice reads, a locked book turns its pages only with it', async () => {
  book = await openBook({ initialKid: true, playing: true })
  expect([book.has('st.book.next'), book.button('st.player.pause').hasAttribute('disabled')]).toEqual([
    false,
    true,
  ])
  await book.change({ playing: false })
  await book.press('st.book.prev')
  expect(book.has('st.book.read')).toBe(false)
})
