/*
 * Renders the whole Player into a real page with only fetch replaced, and checks what a family
 * sees while a story or its voice is missing. The first tests leave the story unanswered or gone
 * and look at the lock, the way out and the darkness. The last ones go through openOrdering, which
 * serves a story and counts the orders of a voice. Texts are looked up through translate, so the
 * checks don't depend on the wording.
 */
import { render } from 'preact'
import { afterEach, expect, test, vi } from 'vitest'
import type { AudioTrack } from '../../../../shared/stories/records'
import { settled } from '../../../../tests/settled'
import { setToken } from '../../../core/session/token'
import { loadCurrentCatalogue, type TextKey, translate } from '../../../core/text/catalogue'
import Player from './Player'
import type { PlayerProps } from './props'

const root = document.body.appendChild(document.createElement('div'))

// Unmounting runs the clean-up of the player's effects, so its session is closed before the next
// test renders into the same root.
afterEach(() => {
  render(null, root)
  vi.restoreAllMocks()
})

/**
 * Without an answer of its own a test gets a fetch that never settles, which keeps the player
 * waiting for its story.
 */
const open = async (
  inputs: Partial<PlayerProps>,
  answer: typeof fetch = () => new Promise<Response>(() => {}),
) => {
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
  // Going back doesn't shorten the history, and an entry pushed afterwards takes the place of the
  // one ahead. An equal length with a nested state thus shows that the child was caught each time
  // and no entries piled up.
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
  // The press is never released, so it counts as a hold; the long timeout below leaves time for
  // the lock to open.
  const lock = root.querySelector(`[aria-label="${translate('st.book.kidExit')}"]`)
  lock?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  await expect.poll(hasWayOut, { timeout: 5_000 }).toBe(true)
})

const story = { id: 'owl', title: 'The owl', minutes: 4, age: 4, lang: 'en', segments: [{ text: 'Who?' }] }

const find = (key: TextKey) =>
  [...document.querySelectorAll('button')].find((one) => one.textContent === translate(key))
/**
 * The button is looked up again for the click, as a render may have replaced it since the poll.
 */
async function press(key: TextKey) {
  await expect.poll(() => find(key)).toBeDefined()
  find(key)?.click()
}

/** Opens a story whose orders of a voice get this answer; counts them. */
async function openOrdering(audio: AudioTrack[], answer: () => Response | Promise<Response>) {
  let orders = 0
  setToken('family')
  await open({ id: 'owl' }, async (request) => {
    const { pathname } = new URL(request instanceof Request ? request.url : request, location.href)
    if (pathname === '/api/stories/owl') return Response.json({ ...story, audio })
    // Whatever else the player requests gets an empty success, so it neither fails nor counts as
    // an order.
    if (pathname !== '/api/stories/owl/audio') return new Response(null, { status: 204 })
    orders += 1
    return answer()
  })
  // Returned as a function, so that polling reads the current count instead of a copy.
  return () => orders
}

test('a voice that could not be made is in the making as soon as a parent has tapped', async () => {
  const failed: AudioTrack = {
    id: 'teller',
    status: 'failed',
    mode: 'roles',
    reader: 'narrator-f',
    parts: {},
  }
  // The order is never answered, so the change on the screen can only come from the tap.
  const orders = await openOrdering([failed], () => new Promise<Response>(() => {}))
  await press('stock.retry')
  await expect.poll(() => root.textContent).toContain(translate('st.make.voice'))
  expect(find('stock.retry')).toBeUndefined()
  await expect.poll(orders).toBe(1)
})

test('a voice that could not be ordered is ordered again, in the book and under the night light', async () => {
  // With no track the first order goes out without a tap and fails; the tap on retry makes the
  // second.
  const orders = await openOrdering([], () => Response.json({ message: 'Out of order' }, { status: 503 }))
  await press('stock.retry')
  await expect.poll(orders).toBe(2)
  // The failure has to be on show again before the light is turned on, because turnLightOn orders
  // only when there is a note. That makes the third order, and retry under the light the fourth.
  await expect.poll(() => find('stock.retry')).toBeDefined()
  await press('snd.light')
  await expect.poll(orders).toBe(3)
  await press('stock.retry')
  await expect.poll(orders).toBe(4)
})
