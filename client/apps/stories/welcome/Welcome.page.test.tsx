/*
 * Runs the first run as a whole in a browser, from the kid question on, and presses its buttons by
 * their translated names. One test lets the network fail and then tries again, the other goes back
 * while a save is still waiting. Both replace window.fetch only for that stretch and put the real
 * one back for the rest.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { settled } from '../../../../tests/settled'
import '../look/tokens.css'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import { kidDrafts } from '../content/kidDrafts'
import { fetchCast } from '../content/reads'
import Welcome, { type WelcomeProps } from './Welcome'

let root: HTMLElement
/**
 * Both tests share these spies, so they are cleared after each one. Otherwise toHaveBeenCalledOnce
 * would count the calls of the test before.
 */
const calls = { onClose: vi.fn(), onSignIn: vi.fn(), onSaved: vi.fn(), onPlay: vi.fn(), onEdit: vi.fn() }

beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  localStorage.clear()
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  // Rendering null unmounts the tree, and Preact then runs the cleanups of its effects. Removing
  // the element alone would not.
  render(null, root)
  root.remove()
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

const show = (props: Partial<WelcomeProps> = {}) => render(<Welcome {...calls} {...props} />, root)
/**
 * The exact match keeps a short name from finding longer ones, and first() picks one button where
 * several share a name, since a click needs a single element.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
/**
 * A child born on the first of January three years back is 3 on each day of the present year,
 * whenever the test runs.
 */
const year = String(new Date().getFullYear() - 3)
const january = new Intl.DateTimeFormat('en-US', { month: 'long' }).format(new Date(2024, 0, 1))

async function bornInJanuary() {
  await press(year)
  await press(january)
  await page.getByRole('button', { name: `${january} 1,` }).click()
}

test('a family without a network keeps what it has told, and the second try ends in a story', async () => {
  show({ start: 'kid' })
  await page.getByRole('textbox').fill('Mira')
  await bornInJanuary()
  await press(translate('st.wel.addKid'))
  // A second child whose birth date nobody chose is left out.
  await press(translate('sat.babyGo'))
  await press(translate('st.topic.space'))
  const realFetch = window.fetch
  // A TypeError is what fetch itself rejects with when the network fails.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  await press(translate('st.wel.pick'))
  await expect.element(page.getByRole('alert')).toHaveTextContent(translate('err.network'))
  // The array has to match in length too, so this also proves that the undated second child was
  // dropped.
  expect(kidDrafts()).toMatchObject([{ name: 'Mira', born: `${year}-01-01`, likes: ['space'] }])

  vi.stubGlobal('fetch', realFetch)
  await press(translate('st.wel.pick'))
  await expect.element(page.getByText(translate('st.wel.ready'))).toBeVisible()
  expect(await fetchCast()).toMatchObject([{ name: 'Mira', likes: ['space'] }])
  await press(translate('st.wel.read'))
  expect(calls.onPlay).toHaveBeenCalledOnce()
})

test('the phone’s own way back leads through the questions and out, also from a save that takes long', async () => {
  show({ start: 'kid' })
  await bornInJanuary()
  await press(translate('sat.babyGo'))
  // Requests wait here until the test lets them go, so the way back is taken in the middle of a
  // save.
  const answers: (() => void)[] = []
  const realFetch = window.fetch
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    await new Promise<void>((answer) => answers.push(answer))
    return realFetch(...request)
  })
  await press(translate('st.wel.pick'))
  history.back()
  await expect.element(page.getByText(translate('st.wel.whoText'))).toBeVisible()

  vi.stubGlobal('fetch', realFetch)
  // The held requests go on to the real fetch only now, after the family has left the question.
  for (const answer of answers) answer()
  await expect.poll(() => calls.onSaved).toHaveBeenCalled()
  await expect.poll(() => Object.keys(localStorage).join()).toContain('stories.c.lib')
  await settled()
  // onSaved has been called, yet the kid question still stands: going back called leave(), so save
  // stops before it would show the story.
  await expect.element(page.getByText(translate('st.wel.whoText'))).toBeVisible()
  // A run that started with 'kid' has no cover to return to, so this step back closes it.
  history.back()
  await expect.poll(() => calls.onClose).toHaveBeenCalledOnce()
})
