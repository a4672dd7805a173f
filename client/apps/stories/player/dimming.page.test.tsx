/*
 * Checks in a real page when useDimming darkens the screen and what lights it again. A small
 * component shows the answer of the hook as text, and each test renders it with a few changed
 * props and moves a fake clock. The base case is one that does dim, so a changed prop alone
 * explains why a page stays lit.
 */
import { render } from 'preact'
import { act } from 'preact/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useDimming } from './dimming'

const reading = { playing: true, isPartial: false, kid: false, isAtEnd: false, nightLight: false }
let root: HTMLElement

function Screen(props: typeof reading) {
  const { isDimmed } = useDimming(props)
  return <p>{isDimmed ? 'dim' : 'lit'}</p>
}
const show = (changes: Partial<typeof reading> = {}) =>
  act(() => render(<Screen {...reading} {...changes} />, root))
const pass = (seconds: number) => act(() => void vi.advanceTimersByTime(seconds * 1000))

beforeEach(() => {
  // Just these two are faked, since the hook counts its delay with them; everything else runs in
  // real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  localStorage.setItem('stories.dim', '30')
  document.documentElement.dataset.theme = 'dark'
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  // Unmounting comes first: the hook then clears its timer while the fake clock is still in place,
  // and takes its listeners off the window.
  render(null, root)
  root.remove()
  vi.useRealTimers()
})

it('dims a page that nobody touches, and lights it up at the first touch', async () => {
  await show()
  await pass(29)
  expect(root.textContent).toBe('lit')
  await pass(1)
  expect(root.textContent).toBe('dim')
  await act(() => void window.dispatchEvent(new PointerEvent('pointerdown')))
  expect(root.textContent).toBe('lit')
  // The touch began a whole new delay, so it takes another 30 seconds to go dark.
  await pass(30)
  expect(root.textContent).toBe('dim')
})

it.each([
  ['a child holds the phone', { kid: true }],
  ['a single line is said', { isPartial: true }],
  ['the night light is on', { nightLight: true }],
  ['nothing plays in the midst of the book', { playing: false }],
])('stays lit while %s', async (_why, changes) => {
  await show(changes)
  await pass(200)
  expect(root.textContent).toBe('lit')
})

it('stays lit by day', async () => {
  // Has to be set before the first render, which reads the theme.
  document.documentElement.dataset.theme = 'light'
  await show()
  await pass(200)
  expect(root.textContent).toBe('lit')
})
