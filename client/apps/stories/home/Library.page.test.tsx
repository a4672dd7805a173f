import { render } from 'preact'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import '../look/tokens.css'
import { loadCurrentCatalogue } from '../../../core/text/catalogue'
import Library from './Library'

beforeAll(loadCurrentCatalogue)
const root = document.body.appendChild(document.createElement('div'))
afterEach(() => render(null, root))

test('a library of hundreds of stories opens with the first ones, and scrolling reaches the last', async () => {
  const stories = Array.from({ length: 300 }, (_, at) => ({
    id: `${at}`,
    title: `Tale ${at}`,
    minutes: 4,
    age: 4,
  }))
  render(<Library lib={{ stories }} onClose={() => {}} onPlay={() => {}} />, root)
  const tiles = () => root.querySelectorAll('button').length
  await expect.poll(tiles).toBeGreaterThan(9)
  await new Promise((done) => setTimeout(done, 300))
  expect(tiles()).toBeLessThan(100)

  const scroller = [...root.querySelectorAll('*')].find(
    (element) => element.scrollHeight > element.clientHeight + 100,
  )
  await vi.waitFor(
    () => {
      scroller?.scrollTo(0, scroller.scrollHeight)
      expect(root.textContent).toContain('Tale 299')
    },
    { timeout: 10_000 },
  )
})
