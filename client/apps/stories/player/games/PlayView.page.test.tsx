/*
 * Plays stories through the real view in a browser page, with spies in place of the owner's
 * callbacks. `open` draws the view and returns the spies with `draw`, which draws it again with
 * other props, as an owner does when the narrator starts or stops. The tests share one root and
 * one local storage, so the view is removed after each test and the storage emptied before each.
 * Controls are found by their translated words, so the catalogue has to be loaded first.
 */
import '../../look/tokens.css'
import '../../look/base.css'
import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { Story } from '../../../../../shared/stories/records'
import { settled } from '../../../../../tests/settled'
import { loadCurrentCatalogue, type TextKey, translate } from '../../../../core/text/catalogue'
import { readReadingHistory } from '../../content/history'
import { PlayView } from './PlayView'
import type { PlayProps } from './props'

/**
 * The picture is held in its own address, so showing it needs no file.
 */
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='
const root = document.body.appendChild(document.createElement('div'))

const story: Story = {
  id: 'den',
  title: 'The den',
  format: 'play',
  lang: 'en',
  age: 3,
  minutes: 1,
  art: 'den',
  segments: ['Who hides?', 'A fox!', 'Who sleeps?', 'An owl!'].map((text) => ({ text })),
  scenes: [0, 2].map((at) => ({
    at,
    art: `den-${at}`,
    spots: [{ film: `film-${at}`, box: [0.4, 0.4, 0.2], line: at + 1, main: true }],
  })),
}

async function open(inputs: Partial<PlayProps>) {
  const calls = { onLine: vi.fn(), onEnd: vi.fn(), onClose: vi.fn(), onOpen: vi.fn() }
  // `more` wins over `inputs`, but for this drawing only: a later `draw()` goes back to the props
  // that `open` was given.
  const draw = async (more: Partial<PlayProps> = {}) => {
    render(
      <PlayView
        s={story}
        playing={false}
        line={-1}
        part={0}
        ready
        more={[]}
        {...calls}
        {...inputs}
        {...more}
      />,
      root,
    )
    await settled()
  }
  await draw()
  return { ...calls, draw }
}
const shows = (key: TextKey) =>
  [...root.querySelectorAll('button')].some((one) => one.textContent === translate(key))
const labelled = (key: TextKey) => root.querySelector<HTMLElement>(`[aria-label="${translate(key)}"]`)

beforeEach(async () => {
  localStorage.clear()
  await loadCurrentCatalogue()
})
afterEach(async () => {
  // Drawing nothing unmounts the view, which runs the cleanups of its effects.
  render(null, root)
  await settled()
})

test('a story is played from start to end with the keyboard alone', async () => {
  const { onLine, onEnd, draw } = await open({})
  const pressNext = async (key: TextKey) => {
    // Walks by Tab alone, as a child without a pointer would. If no control has the label, the
    // loop goes on until the test runs out of time.
    while (document.activeElement?.getAttribute('aria-label') !== translate(key)) await userEvent.tab()
    await userEvent.keyboard('{Enter}')
    await settled()
  }
  await pressNext('st.play.start')
  for (const line of [1, 3]) {
    await pressNext('st.book.spot')
    expect(onLine).toHaveBeenLastCalledWith(line)
    // These two drawings play the narrator: the line is being said, and then it is over.
    await draw({ playing: true, line })
    await draw()
    // This button is known by its text, not by a label. It is pressed with Space, where the others
    // take Enter, so both keys are tried.
    while (document.activeElement?.textContent !== translate('st.play.next')) await userEvent.tab()
    await userEvent.keyboard(' ')
    await settled()
  }
  expect([onEnd.mock.calls.length, shows('st.play.again'), shows('st.adults.open')]).toEqual([1, true, true])
  expect(readReadingHistory()).toMatchObject([{ id: 'den', done: true }])
})

test('the second tap on "Play" is no answer to the first scene', async () => {
  await open({})
  const touches = () => getComputedStyle(root.querySelector('main') ?? root).pointerEvents
  // The watch is set up before the press, because touches are refused only for a while and a later
  // look could miss it. Further changes don't matter: a promise keeps its first value.
  const whenOpened = new Promise((resolve) => {
    const watch = new MutationObserver(() => {
      if (!labelled('st.play.start')) resolve(touches())
    })
    watch.observe(root, { childList: true, subtree: true })
  })
  labelled('st.play.start')?.click()
  expect(await whenOpened).toBe('none')
  await expect.poll(touches).toBe('auto')
})

test('a scene whose picture was never made lets the child pass', async () => {
  // Takes `art` out of copies of the scenes; the story that the tests share stays whole.
  const scenes = story.scenes?.map(({ art: _, ...scene }) => scene)
  await open({ s: { ...story, scenes } })
  labelled('st.play.start')?.click()
  await settled()
  expect(shows('st.play.next')).toBe(true)
})

test('a preview shows the scene that is wished for, from its own pictures, and leaves no traces', async () => {
  const preview = { strictLocal: true, local: { 'den-2': PICTURE } }
  const { onLine, draw } = await open({ ...preview, jump: { n: 1, at: 2 } })
  const pictures = () => [...new Set([...root.querySelectorAll('img')].map(({ src }) => src))]
  expect([onLine.mock.lastCall, pictures()]).toEqual([[2], [PICTURE]])
  // The preview has no picture of its own for this scene, so none is shown, not even the one from
  // the scene before.
  await draw({ jump: { n: 2, at: 0 } })
  expect([onLine.mock.lastCall, pictures()]).toEqual([[0], []])
  // No scene begins at 77, so this jump makes no third call.
  await draw({ jump: { n: 3, at: 77 } })
  expect(onLine).toHaveBeenCalledTimes(2)
  expect(readReadingHistory()).toEqual([])
})

test('a shared page has its own controls in place of the lock', async () => {
  const onLang = vi.fn()
  const shareControls = { dark: true, onToggleTheme: vi.fn(), langs: ['en', 'ar'], onLang }
  await open({ shareControls })
  expect([labelled('st.book.kidExit'), labelled('set.themeLight')]).toEqual([null, expect.any(HTMLElement)])
  labelled('st.lang.book')?.click()
  await settled()
  // The sheet exists only after the press above has been drawn, hence the wait before it.
  root.querySelector<HTMLElement>('[role=dialog] [lang=ar]')?.click()
  expect(onLang).toHaveBeenCalledWith('ar')
})
