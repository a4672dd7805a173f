/*
 * Draws a Bubble into a real page and checks what a reader sees and can do: plain words, links
 * into the app, photos and wide tables. `show` renders into `root`, which is new for each test,
 * while `button` searches the whole document, because the photo and table dialogs are put under
 * the body. What depends on loading, layout or history is waited for with `vi.waitFor`.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import type { FeedbackMessage } from '../../../../../shared/chat/records'
import { settled } from '../../../../../tests/settled'
import { getFocusItem } from '../../../../core/session/helpLinks'
import { loadCatalogue } from '../../../../core/text/catalogue'
import { Bubble, type BubbleProps } from './Bubble'

let root: HTMLElement

// The tests find buttons by their English names, so that the catalogue must be there first.
beforeAll(() => loadCatalogue('en'))
beforeEach(() => {
  root = document.body.appendChild(document.createElement('div'))
})
// Rendering null unmounts the bubble, which lets its effects clean up before the element goes.
afterEach(() => {
  render(null, root)
  root.remove()
  vi.unstubAllGlobals()
})

const nothing = () => {}

/**
 * A second call within a test updates the same bubble and keeps its state; a message is from the
 * developers unless told otherwise.
 */
function show(message: Partial<FeedbackMessage>, more: Partial<BubbleProps> = {}) {
  const whole = { id: 'm1', fromDev: true, text: '', at: '2026-01-01T20:00:00Z', ...message }
  render(<Bubble message={whole} onQuote={nothing} onReact={nothing} onFile={nothing} {...more} />, root)
}

const button = (name: string) =>
  [...document.querySelectorAll('button')].find((one) => (one.ariaLabel ?? one.textContent) === name)

// The rendered text must equal the source, with no element made of it. `test/0123ABCD` fails
// because targets take small letters only, and 2,500 links exceed the 400 marks up to which a text
// is parsed.
it('shows what is hostile as plain words', () => {
  const texts = [
    '<img src=x onerror="alert(1)"><a href="https://a">b</a>',
    '[Tap](javascript:alert(1)) javascript:alert(1)',
    '[Settings](app://settings) [Test](app://test/0123ABCD) [Help](app://help-ilvo)',
    '.'.repeat(40_000),
    '[a](app://help) '.repeat(2_500).trim(),
  ]
  for (const text of texts) {
    for (const fromDev of [true, false]) {
      show({ text, fromDev })
      expect(root.textContent).toBe(text)
      expect(root.querySelector('a, img, button')).toBeNull()
    }
  }
  // The words and the file name are cleaned separately; `textContent` then joins them without a
  // space.
  show({ text: 'Pay \u202ereven', files: [{ id: 'f1', name: 'cat\u202egpj.exe' }] })
  expect(root.textContent).toBe('Pay revencatgpj.exe')
})

it('opens screens of the app from a message, and never follows such a link itself', () => {
  const onOpen = vi.fn()
  const text = '**[Family](app://family)** [Gestures](app://help-gestures)'
  // `dispatchEvent` returns false once a handler has prevented the default, so that true here
  // means that the browser was kept from following the link.
  const follow = () => [...root.querySelectorAll('a')].map((link) => !link.dispatchEvent(tap()))
  const tap = () => new MouseEvent('click', { bubbles: true, cancelable: true })
  show({ text })
  expect(follow()).toEqual([true, true])
  show({ text }, { onOpen })
  expect(follow()).toEqual([true, true])
  // Only the second round had an `onOpen`. The help link opens `help` and leaves `gestures` as the
  // item to focus.
  expect(onOpen.mock.calls).toEqual([['family'], ['help']])
  expect(getFocusItem('help')?.value).toBe('gestures')
})

it('shows a photo on the whole screen, until Escape, a tap or a step back', async () => {
  // The pixel has to be read before `fetch` is replaced, and each call gets a new Response because
  // a body can be read only once.
  const pixel = await (await fetch('data:image/gif;base64,R0lGODlhAQABAAAAACw=')).blob()
  vi.stubGlobal('fetch', async () => new Response(pixel))
  const escapes = vi.fn()
  addEventListener('keydown', escapes)
  show({ photos: ['p1'] })
  const viewer = () => document.querySelector('[role=dialog]')
  const ways = [
    () =>
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
    () => button('Close')?.click(),
    () => history.back(),
  ]
  for (const close of ways) {
    await vi.waitFor(() => expect(button('Open photo')).toBeDefined())
    button('Open photo')?.click()
    await vi.waitFor(() => expect(viewer()).not.toBeNull())
    await settled()
    close()
    await vi.waitFor(() => expect(viewer()).toBeNull())
  }
  // The Escape that closed the viewer must not reach listeners on the window, or it could close
  // something beneath as well.
  expect(escapes).not.toHaveBeenCalled()
  removeEventListener('keydown', escapes)
})

it('offers the whole screen to a table that is cut off', async () => {
  const open = () => button('Full-screen table')
  root.style.width = '300px'
  // The last row has one cell for two columns. The table fills it up with an empty cell, hence two
  // `td`.
  show({ text: '|Age|Sleep|\n|--|--|\n|2|' })
  await settled()
  expect(open()).toBeUndefined()
  expect(root.querySelectorAll('td')).toHaveLength(2)
  // Narrowing the box alone must bring the button: the table watches its size, and nothing is
  // rendered anew from here.
  root.style.width = '40px'
  await vi.waitFor(() => expect(open()).toBeDefined())
  open()?.click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog] table')).not.toBeNull())
  button('Close')?.click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
})
