/*
 * Renders Home with made-up libraries and checks what a family sees and what a press or a pull
 * sets off. Every callback prop writes its name and argument to `opened`, so a test acts on the
 * page and then compares that list. Root, list and storage start anew for each test. The texts are
 * looked up by key, so the catalogue has to be loaded first.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { pass, settled } from '../../../../tests/settled'
import { DAY_MS } from '../../../core/platform/spans'
import '../look/tokens.css'
import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { AuthProvider } from '../../../core/session/profile'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import { Home, type HomeProps } from './Home'

const tale = (id: string, fields: Partial<LibraryStory> = {}): LibraryStory => ({
  id,
  title: `Tale ${id}`,
  minutes: 4,
  age: 4,
  ...fields,
})
const library = (...stories: LibraryStory[]): StoryLibrary => ({ stories, lang: 'en' })

let root: HTMLElement
let opened: string[]
/**
 * Notes the first argument as JSON: playing the owl becomes `play "owl"`, and a call without an
 * argument ends in `undefined`.
 */
const note = (name: string) => (value?: unknown) => void opened.push(`${name} ${JSON.stringify(value)}`)
const settings: HomeProps = {
  own: [],
  kids: [],
  who: null,
  years: 4,
  failed: false,
  inTopbar: false,
  onPlay: note('play'),
  onCompose: note('compose'),
  onLibrary: note('library'),
  onSearch: note('search'),
  onSettings: note('settings'),
  onRetry: note('retry'),
  onPickWho: note('who'),
  onAge: note('age'),
}

beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  localStorage.clear()
  opened = []
  root = document.body.appendChild(document.createElement('div'))
  root.id = 'root'
  root.style.cssText = 'height: 600px; overflow: auto'
})
afterEach(() => {
  // Unmounting comes before the removal so that effects clean up: PullToSearch listens on the
  // window and would otherwise still hear the touches of the next test.
  render(null, root)
  root.remove()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const show = (props: Partial<HomeProps>) =>
  render(
    <AuthProvider>
      <Home {...settings} {...props} />
    </AuthProvider>,
    root,
  )
const has = (text: string) => root.textContent?.includes(text) ?? false
const press = (text: string) =>
  [...root.querySelectorAll('button')].find((button) => button.textContent?.includes(text))?.click()

test('a story that was left in the middle waits above the story of today', () => {
  const now = Date.now()
  const left = (id: string, ageDays: number, page = 3) => ({
    id,
    at: now - ageDays * DAY_MS,
    page,
    pages: 9,
    done: false,
  })
  // Only one story is left to offer: `opened` is still on page 1, `old` was left 8 days ago, past
  // the limit of a week, and `former` is an alias of `owl`, so both lead to Tale owl.
  const history = [left('opened', 0, 1), left('former', 1), left('owl', 2), left('old', 8)]
  localStorage.setItem('stories.history', JSON.stringify(history))
  const lib = library(tale('today', { ofDay: true }), tale('owl'), tale('opened'), tale('old'))
  show({ lib: { ...lib, aliases: { former: 'owl' } } })
  press(translate('st.own.continue'))
  expect(opened).toEqual(['play "owl"'])
  // It is offered once: the shelf below leaves it out.
  expect(root.textContent?.match(/Tale owl/g)).toHaveLength(1)
})

test('a family without a story for tonight is invited to make one up', () => {
  show({ lib: library(tale('owl')) })
  press(translate('st.first'))
  expect(opened).toEqual(['compose undefined'])
  expect(has(translate('st.today'))).toBe(false)
})

test('slow covers hold the first screen back for a moment only', async () => {
  // Only the timeouts are faked; everything else runs in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const images: HTMLImageElement[] = []
  // Has to be a plain function, since an arrow function can't be called with `new`; the object it
  // returns becomes the image. Setting `src` does nothing, so neither a load nor an error ever
  // comes.
  vi.stubGlobal('Image', function SlowImage() {
    const image = document.createElement('img')
    images.push(image)
    return Object.defineProperty(image, 'src', { set: () => {} })
  })
  show({})
  expect(has('Tale')).toBe(false)
  show({ lib: library(tale('today', { ofDay: true, art: 'never-comes' })) })
  await pass(1_000)
  expect([images.length > 0, has('Tale today')]).toEqual([true, false])
  await pass(500)
  expect(has('Tale today')).toBe(true)
})

test('without a library and without an answer, the family can try again', () => {
  show({ failed: true })
  press(translate('err.network'))
  // Only the name is compared, as the argument that comes with the press doesn't matter here.
  expect(opened).toEqual([expect.stringContaining('retry')])
})

/** A finger on the heading. */
function touchHeading(type: string, ...points: [x: number, y: number][]) {
  const target = root.querySelector('h1') ?? root
  const touches = points.map(
    ([x, y], identifier) => new Touch({ identifier, target, clientX: 100 + x, clientY: 100 + y }),
  )
  // Has to bubble, since PullToSearch listens on the window. Without points the touch list is
  // empty, as when the last finger lifts.
  target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }))
}

// The finger's way counts half and has to pass 70 px: 150 px down gives 75 and opens, 130 gives 65
// and doesn't. With 30 across and 5 down the pull is taken for a sideways one, and the later 200
// down can't change that.
test.each<[how: string, path: [x: number, y: number][], opens: boolean]>([
  [
    'a long pull',
    [
      [0, 20],
      [5, 150],
    ],
    true,
  ],
  [
    'a short pull',
    [
      [0, 20],
      [0, 130],
    ],
    false,
  ],
  [
    'a swipe to the side that turns down',
    [
      [30, 5],
      [30, 200],
    ],
    false,
  ],
])('%s from the top: search opens is %s', async (_, path, opens) => {
  show({ lib: library(tale('today', { ofDay: true })) })
  await settled()
  touchHeading('touchstart', [0, 0])
  for (const point of path) touchHeading('touchmove', point)
  touchHeading('touchend')
  expect(opened).toEqual(opens ? ['search {"focus":true}'] : [])
})

test('a second finger lets go of the search that the first one was pulling', async () => {
  show({ lib: library(tale('today', { ofDay: true })) })
  await settled()
  const hint = () => has(translate('search.pull')) && !root.querySelector('[hidden]')
  touchHeading('touchstart', [0, 0])
  touchHeading('touchmove', [0, 180])
  await expect.poll(hint).toBe(true)
  // Two touches at once: the start handler drops the running pull and begins no new one, so the
  // touchend finds nothing to release.
  touchHeading('touchstart', [0, 180], [60, 0])
  touchHeading('touchend')
  await expect.poll(hint).toBe(false)
  expect(opened).toEqual([])
})

test('a topic’s row grows when its end comes near, also from right to left', async () => {
  document.documentElement.dir = 'rtl'
  const stories = Array.from({ length: 35 }, (_, at) => tale(`s${at}`, { topics: ['space'] }))
  show({ lib: library(...stories) })
  const row = [...root.querySelectorAll('section')].at(-1)?.querySelector('div')
  const tiles = () => row?.querySelectorAll('button').length
  expect(tiles()).toBe(10)
  // From right to left, scroll positions run from 0 into the negative, so the end of the row lies
  // at a minus value.
  row?.scrollTo({ left: -row.scrollWidth })
  await expect.poll(tiles).toBe(20)
  row?.scrollTo({ left: -row.scrollWidth })
  await expect.poll(tiles).toBe(30)
  document.documentElement.dir = ''
})
