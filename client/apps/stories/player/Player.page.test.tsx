import { render } from 'preact'
import { afterEach, expect, test, vi } from 'vitest'
import { settled } from '../../../../tests/settled'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import Player from './Player'
import type { PlayerProps } from './props'

const root = document.body.appendChild(document.createElement('div'))

afterEach(() => {
  render(null, root)
  vi.restoreAllMocks()
})

const open = async (inputs: Partial<PlayerProps>, answer = () => new Promise<Response>(() => {})) => {
  await loadCurrentCatalogue()
  vi.spyOn(window, 'fetch').mockImplementation(answer)
  const noop = async () => {}
  const calls = { onMark: noop, onClose: noop, onChanged: noop, onContinue: noop }
  render(<Player id="late" people={[]} {...calls} {...inputs} />, root)
  await settled()
}
const hasWayOut = () => root.querySelector(`[aria-label="${translate('a11y.back')}"]`) !== null

test('a child who waits for the next story stays with it', async () => {
  await open({ initialKid: true })
  expect(hasWayOut()).toBe(false)
  const entry = history.length
  for (let press = 0; press < 3; press += 1) {
    history.back()
    await settled()
  }
  expect([history.state?.nested !== undefined, history.length]).toEqual([true, entry])
})

test('a parent who waits can leave', async () => {
  await open({})
  expect(hasWayOut()).toBe(true)
})

test('the room stays dark between two stories of a night light', async () => {
  await open({ initialLight: true })
  expect(getComputedStyle(root.children[0] ?? root).backgroundColor).toBe('rgb(0, 0, 0)')
})

test('a child whose next story is gone stays with it until a parent holds the lock', async () => {
  await open({ id: 'gone', ofDayId: 'gone', initialKid: true }, async () =>
    Response.json({ message: 'Gone' }, { status: 404 }),
  )
  await expect.poll(() => root.querySelector('[role=alert]')?.textContent).toBe(translate('st.err.missing'))
  expect(hasWayOut()).toBe(false)
  const lock = root.querySelector(`[aria-label="${translate('st.book.kidExit')}"]`)
  lock?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  await expect.poll(hasWayOut, { timeout: 5_000 }).toBe(true)
})
