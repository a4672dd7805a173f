import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { pass, settled } from '../../tests/settled'
import { Sheet } from './Sheet'

/**
 * `vi.mock` is lifted above the imports, so what its factory refers to has to be lifted with it.
 */
const profile = vi.hoisted(() => ({
  kids: [
    { id: 'a', name: 'Ada' },
    { id: 'b', name: 'Ben' },
  ],
  baby: { id: 'a', name: 'Ada' },
  select: vi.fn(),
}))
vi.mock('../core/session/profile', () => ({ useKids: () => profile }))

const onClose = vi.fn()
let root: HTMLElement

beforeEach(async () => {
  await page.viewport(390, 844)
  vi.clearAllMocks()
  // Must come before the drawing, so that timers set by the sheet are already the faked ones.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  root = document.body.appendChild(document.createElement('div'))
  render(
    <Sheet title="Meals" kid onClose={onClose}>
      <p>soup</p>
    </Sheet>,
    root,
  )
  await settled()
})
afterEach(() => {
  render(null, root)
  root.remove()
  vi.useRealTimers()
})

/**
 * Goes sideways only, as `clientY` stays at 300. The ending carries no touches, since the finger
 * has left by then.
 */
async function swipeAside(dx: number, ending = 'touchend') {
  const soup = page.getByText('soup').element()
  const touch = (x: number) => [new Touch({ identifier: 1, target: soup, clientX: 200 + x, clientY: 300 })]
  const fire = (type: string, touches: Touch[]) =>
    soup.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
  fire('touchstart', touch(0))
  fire('touchmove', touch(dx / 2))
  fire('touchmove', touch(dx))
  fire(ending, [])
  await settled()
}

// Ada is the first of two, so a drag to the right finds nobody, and a cancelled one doesn't count.
// Only the finished drag to the left reaches Ben.
test('a swipe to the side brings in the next child, where there is one', async () => {
  await swipeAside(-90, 'touchcancel')
  await swipeAside(90)
  expect(profile.select).not.toHaveBeenCalled()
  await swipeAside(-90)
  expect(profile.select).toHaveBeenCalledExactlyOnceWith('b')
})

test('Escape closes the menu of children and leaves the sheet', async () => {
  const button = root.querySelector<HTMLElement>('[aria-haspopup]')
  const names = () => [...root.querySelectorAll('[role=menuitemradio]')].map((item) => item.textContent)
  button?.click()
  await settled()
  expect(names()).toEqual(['Ada', 'Ben'])
  button?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await pass(300)
  expect(names()).toEqual([])
  expect(onClose).not.toHaveBeenCalled()

  button?.click()
  await settled()
  root.querySelectorAll<HTMLElement>('[role=menuitemradio]')[1]?.click()
  expect(profile.select).toHaveBeenCalledExactlyOnceWith('b')
})
