/*
 * Renders the whole tab in a real page and checks which tiles appear, in which order and what a
 * press opens. The colouring screen is replaced by a component that only records its props, so the
 * tests look at what the tab hands over. Each test gets an empty storage and a root of its own.
 */
import { render } from 'preact'
import { useEffect } from 'preact/hooks'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import '../look/tokens.css'
import type { LibraryStory, OwnStory } from '../../../../shared/stories/records'
import { AuthProvider } from '../../../core/session/profile'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import type { ColoringProps } from '../colouring/props'
import PlayTab, { type PlayTabProps } from './PlayTab'

const tale = (id: string, fields: Partial<LibraryStory> = {}): LibraryStory => ({
  id,
  title: id,
  minutes: 4,
  age: 4,
  ...fields,
})
const own: OwnStory = {
  id: 'whale',
  title: 'whale',
  minutes: 4,
  age: 4,
  lang: 'en',
  segments: [],
  art: 'hedgehog',
  mine: true,
  createdAt: '2026-03-09',
}

let root: HTMLElement
let opened: ColoringProps[]
const Coloring = Object.assign(
  (props: ColoringProps) => {
    // Recorded once per mount, so the length of `opened` counts the screens opened and not their
    // renders.
    useEffect(() => void opened.push(props), [])
    return null
  },
  { warm: async () => {} },
)
const settings: PlayTabProps = {
  title: 'Play',
  Coloring,
  inTopbar: true,
  own: [],
  cast: [],
  drawings: [],
  age: 4,
  ages: [4],
  onDrawn: () => {},
  onSettings: () => {},
}

beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  localStorage.clear()
  opened = []
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  // Unmounted before the root goes, so that the effects' cleanups run.
  render(null, root)
  root.remove()
  vi.restoreAllMocks()
})

const show = (props: Partial<PlayTabProps>) =>
  render(
    <AuthProvider>
      <PlayTab {...settings} {...props} />
    </AuthProvider>,
    root,
  )
const tiles = () => [...root.querySelectorAll('button')].map((tile) => tile.textContent)

test('pictures to colour: the family’s own stories, then what was read last, each picture once', async () => {
  // Having been read puts the tram ahead of the mitten, which stands before it in the library.
  const entry = { id: 'tram', at: 0, page: 2, pages: 5, done: false }
  localStorage.setItem('stories.history', JSON.stringify([entry]))
  const stories = [
    tale('hedgehog', { art: 'hedgehog' }),
    tale('mitten', { art: 'mitten' }),
    tale('plain'),
    tale('tram', { art: 'tram' }),
  ]
  // The spy only watches; the requests still go out.
  const asked = vi.spyOn(window, 'fetch')
  const cast = [{ id: 'mira', kind: 'hero' as const, name: 'Mira', portrait: 'v1' }]
  show({ own: [own], lib: { stories, lang: 'en' }, cast })
  // The hedgehog is missing because the whale already shows the same art, and the plain tale
  // because it has none. Mira comes last with her portrait.
  expect(tiles()).toEqual(['whale', 'tram', 'mitten', 'Mira'])

  const isAsked = () => asked.mock.calls.some(([url]) => `${url}`.includes('/tram/coloring'))
  // Showing the tiles must not ask for a story's further pages; only the press does.
  expect(isAsked()).toBe(false)
  root.querySelectorAll('button')[1]?.click()
  await expect.poll(() => opened).toHaveLength(1)
  expect(opened[0]).toMatchObject({ pages: [{ src: { art: 'tram' } }], more: expect.any(Promise) })
  expect(isAsked()).toBe(true)
})

test('toys for the child’s age come first; without a network only those that are on the device', async () => {
  // For a child of three the expected order is ball, drum, bus: their ages 3, 1 and 6 lie 0, 2 and
  // 3 years away.
  const items = [tale('bus', { age: 6 }), tale('drum', { age: 1 }), tale('ball', { age: 3 })]
  const toys = { items, years: 3, onPlay: () => {} }
  show({ toys })
  expect(tiles()).toEqual([
    expect.stringContaining('ball'),
    expect.stringMatching(/2.*drum/),
    expect.stringMatching(/4.*bus/),
  ])
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // The changed getter notifies nobody, so the event has to be sent as well.
  dispatchEvent(new Event('offline'))
  await expect.poll(tiles).toEqual([])
  // The shelf is still passed in, so the tab doesn't count as empty although no tile is left.
  expect(root.textContent).not.toContain(translate('st.hist.empty'))
})
