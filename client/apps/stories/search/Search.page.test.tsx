/*
 * Renders the search in a browser page and uses it as a parent would: typing, pressing tiles and
 * chips, then looking at which titles are on the screen. Each test gets a root of its own,
 * unmounted and removed afterwards. What a search leaves behind outlives its render, so whether
 * initial is the same object or a new one decides what comes back.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import '../look/tokens.css'
import type { StoryLibrary } from '../../../../shared/stories/records'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import Search, { type SearchProps } from './Search'

const lib: StoryLibrary = {
  lang: 'en',
  stories: ['Owl', 'Tram', 'Bus'].map((title, at) => ({
    id: title,
    title,
    minutes: 4,
    age: 4,
    topics: at > 0 ? ['wheels'] : ['animals'],
  })),
}

let root: HTMLElement
const calls = { onClose: vi.fn(), onPlay: vi.fn() }
beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  localStorage.clear()
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  render(null, root)
  root.remove()
  vi.clearAllMocks()
})

const show = (props: Partial<SearchProps> = {}) => render(<Search lib={lib} {...calls} {...props} />, root)
const field = page.getByRole('searchbox')
/**
 * Tells which titles are shown, not in what order. Case matters: the recent search tram doesn't
 * count as the story Tram.
 */
const finds = () => ['Owl', 'Tram', 'Bus'].filter((title) => root.textContent?.includes(title))

test('the way back from a story leads to its finds; the next search begins afresh', async () => {
  const initial = { focus: true }
  show({ initial })
  await field.fill('  tram ')
  await page.getByRole('button', { name: /Tram/ }).click()
  expect(calls.onPlay).toHaveBeenCalledWith('Tram')
  render(null, root)

  // The same object as before is the key to the search that was left; an equal copy, as further
  // down, starts empty.
  show({ initial })
  expect(finds()).toEqual(['Tram'])
  render(null, root)

  show({ initial: { focus: true } })
  expect(finds()).toEqual([])
  await page.getByRole('button', { name: 'tram' }).click()
  expect(finds()).toEqual(['Tram'])
})

test('a theme is chosen by its picture, and taken back without losing the words', async () => {
  show({ initial: { panel: 'theme' } })
  await page.getByRole('button', { name: translate('st.topic.wheels') }).click()
  expect(finds()).toEqual(['Tram', 'Bus'])
  await field.fill('b')
  expect(finds()).toEqual(['Bus'])
  // Reset drops the theme and leaves the typed b.
  await page.getByRole('button', { name: translate('st.search.reset') }).click()
  await expect.element(field).toHaveValue('b')
  await field.fill('zebra')
  await expect.element(page.getByText(translate('search.none'))).toBeVisible()
})
