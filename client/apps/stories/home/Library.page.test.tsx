/*
 * Draws Library with 300 stories and checks that a long shelf comes in portions: fewer than 100
 * tiles at first, and the last story once one has scrolled on.
 */
import { render } from 'preact'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { settled } from '../../../../tests/settled'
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
  // Waits until the number of tiles stops growing: each round notes the count, lets the page
  // settle and compares again.
  for (let drawn = 0; drawn < tiles(); await settled()) drawn = tiles()
  expect(tiles()).toBeLessThan(100)

  // What lies around the sheet is higher than itself as well, while that comes up.
  const scroller = [...root.querySelectorAll('*')].find(
    (element) =>
      getComputedStyle(element).overflowY === 'auto' && element.scrollHeight > element.clientHeight + 100,
  )
  // Scrolls to the present end at each poll, since every new portion moves the end further down.
  const readOn = () => {
    scroller?.scrollTo(0, scroller.scrollHeight)
    return root.textContent
  }
  await expect.poll(readOn, { interval: 0 }).toContain('Tale 299')
})
