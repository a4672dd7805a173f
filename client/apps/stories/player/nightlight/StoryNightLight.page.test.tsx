/*
 * Runs the whole night light in a page, with fake time and spies in place of the player. Tests
 * change the props through show, touch the light through press or find a button by its words, and
 * let time go by with pass. What they check is whether the panel is there, what was stored and
 * which spy was called.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { loadCatalogue, translate } from '../../../../core/text/catalogue'
import type { StoryNightLightProps } from './props'
import StoryNightLight from './StoryNightLight'

const MINUTE = 60_000

/**
 * Shared by all tests and cleared before each. All but openNext are handed over as props under
 * their own names; openNext becomes the onOpen of the story that follows.
 */
const calls = {
  onToggle: vi.fn(),
  onSeek: vi.fn(),
  onRestart: vi.fn(),
  onHush: vi.fn(),
  onClose: vi.fn(),
  openNext: vi.fn(),
}

let root: HTMLElement
/**
 * The props as last shown. Each show adds its changes to them, so a later call names just what is
 * different.
 */
let shown: StoryNightLightProps

beforeAll(() => loadCatalogue('en'))

beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('stories.lightPulse', '0')
  vi.clearAllMocks()
  // Has to come before the first drawing, so that the timers and the clock of the light are the
  // fake ones.
  vi.useFakeTimers()
  root = document.body.appendChild(document.createElement('div'))
  const story = { id: 's', title: 'The owl', minutes: 5, age: 4, lang: 'en', segments: [{ text: 'Hoo.' }] }
  const { openNext, ...actions } = calls
  const after = { title: 'The fox', onOpen: openNext }
  const voice = { playing: true, ready: true, ended: false, at: 10, len: 60, speed: 1 }
  shown = { story, after, ...voice, ...actions }
})

afterEach(async () => {
  // Unmounting comes first and real time last, so that whatever cleanup is still pending runs on
  // the fake timers it belongs to.
  render(null, root)
  root.remove()
  await pass(0)
  vi.useRealTimers()
})

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

async function show(changes: Partial<StoryNightLightProps> = {}) {
  shown = { ...shown, ...changes }
  render(<StoryNightLight {...shown} />, root)
  // Gives effects the time to run before the test looks at the page.
  await pass(50)
}

const button = (name: string) =>
  [...document.querySelectorAll('button')].find((one) => one.textContent === name || one.ariaLabel === name)
const isPanelShown = () => button(translate('snd.lightOff')) !== undefined

/** Presses the light, and moves the finger up by so many px. */
async function press(rise = 0) {
  const light = document.querySelector('[role=dialog] > div')
  const send = (type: string, clientY: number) =>
    light?.dispatchEvent(new PointerEvent(type, { clientY, pointerId: 1, isPrimary: true, bubbles: true }))
  send('pointerdown', 400)
  send('pointermove', 400 - rise)
  send('pointerup', 400 - rise)
  // The click is sent after a drag as well, so the light itself must tell a tap from a drag.
  light?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await pass(50)
}

test('the controls leave the child in peace while the voice reads, and stay in a pause', async () => {
  await show()
  await pass(4_000)
  // Choosing a tone starts the wait afresh: 8 seconds after opening the panel is still there, and
  // it goes by 5.5 seconds after this click.
  button(translate('snd.lightRed'))?.click()
  await pass(4_000)
  expect(isPanelShown()).toBe(true)
  await pass(1_500)
  expect(isPanelShown()).toBe(false)
  await press()
  expect(isPanelShown()).toBe(true)
  await show({ playing: false })
  await pass(MINUTE)
  expect(isPanelShown()).toBe(true)
})

test('whoever listens to the screen finds the controls again, and keeps them', async () => {
  await show()
  await pass(5_500)
  // A bare click on the named button, without any pointer events. The panel it brings stays for a
  // whole minute though the voice reads on.
  button(translate('snd.light'))?.click()
  await pass(MINUTE)
  expect(isPanelShown()).toBe(true)
  await press()
  expect(isPanelShown()).toBe(false)
})

// 7 px are still a tap and change nothing, 9 px already move the brightness. Long ways stop at 100
// and at 10, and a stored word that is no number still leads to a usable value.
test.each<[rise: number, before: string, after: string, isTap: boolean]>([
  [7, '50', '50', true],
  [9, '50', '55', false],
  [150, '50', '100', false],
  [-300, '50', '10', false],
  [30, '12.5', '25', false],
  [30, 'bright', '85', false],
])('a finger that rises by %d px from %s makes it %s', async (rise, before, after, isTap) => {
  localStorage.setItem('stories.lightBright', before)
  await show({ playing: false })
  await press(rise)
  expect(localStorage.getItem('stories.lightBright')).toBe(after)
  // In a pause the panel is open from the start, so a tap hides it while a drag leaves it.
  expect(isPanelShown()).toBe(!isTap)
})

test('the next story opens after a countdown; stopped, the light goes out and a tap closes it', async () => {
  await show({ autoNext: true })
  await show({ playing: false, ended: true })
  expect(calls.onHush).toHaveBeenCalledOnce()
  await pass(3_000)
  expect(document.body.textContent).toContain(translate('st.auto.in', { s: 2 }))
  button(translate('st.auto.stop'))?.click()
  await pass(MINUTE)
  expect(calls.openNext).not.toHaveBeenCalled()
  expect(isPanelShown()).toBe(true)
  // Moves the clock without running timers; the 15 seconds after it let the light notice that over
  // 15 minutes have passed since the end.
  vi.setSystemTime(Date.now() + 14 * MINUTE)
  await pass(15_000)
  expect(isPanelShown()).toBe(false)
  await press()
  expect(calls.onClose).toHaveBeenCalledOnce()

  // Playing again and ending again brings a new countdown, in spite of the earlier stop. It opens
  // the story after 5 seconds: not yet at 4.95, but by 5.15.
  await show({ playing: true, ended: false })
  await show({ playing: false, ended: true })
  await pass(4_900)
  expect(calls.openNext).not.toHaveBeenCalled()
  await pass(200)
  expect(calls.openNext).toHaveBeenCalledOnce()
})

test('a story that ended an hour ago starts no other, and its light is out', async () => {
  const endedUnheardAt = Date.now() - 60 * MINUTE
  await show({ autoNext: true, playing: false, ended: true, endedUnheardAt })
  // Twice the length of a countdown, so one that had started would have opened the next story by
  // now.
  await pass(10_000)
  expect(calls.openNext).not.toHaveBeenCalled()
  expect(isPanelShown()).toBe(false)
})

test('nobody waits for a countdown that nobody sees', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await show({ autoNext: true, playing: false, ended: true })
  expect(document.body.textContent).not.toContain(translate('st.auto.stop'))
  await pass(2_000)
  expect(calls.openNext).toHaveBeenCalledOnce()
  // Gives the document its real hidden getter back; clearing the mocks before each test would not
  // do that.
  vi.restoreAllMocks()
})
