/*
 * Presses a card that opens a book and follows the copy of its picture between the two. The copy
 * is an `img` directly under the body, while the pictures of card and book lie deeper, so counting
 * the former tells whether one is on its way.
 */
import { render } from 'preact'
import { useRef } from 'preact/hooks'
import { afterEach, expect, test, vi } from 'vitest'
import { useBookOpening } from './bookOpening'
import { opensBook } from './pressedCard'

const PICTURE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"/>'
const picture = () => (
  <span>
    <img src={PICTURE} alt="" style={{ width: '80px', height: '60px', objectFit: 'cover' }} />
  </span>
)

function Book() {
  const screen = useRef<HTMLDivElement>(null)
  useBookOpening(screen, 'hedgehog')
  return (
    <div ref={screen}>
      <div data-phase="cover">
        <header>Back</header>
        <div>{picture()}</div>
      </div>
    </div>
  )
}

const root = document.body.appendChild(document.createElement('div'))
const show = (isOpen: boolean, open = () => {}) =>
  render(
    <>
      <button type="button" onClick={opensBook(open)}>
        {picture()}
      </button>
      {isOpen && <Book />}
    </>,
    root,
  )
const copies = () => document.querySelectorAll('body > img').length

/**
 * The picture is decoded before the press, because a card without one sends no copy. The click
 * draws the book before it returns, so a case can look for the copy right after.
 */
async function pressCard() {
  show(false, () => show(true))
  await root.querySelector('img')?.decode()
  root.querySelector('button')?.click()
}

afterEach(() => {
  vi.restoreAllMocks()
  render(null, root)
})

test('the picture of a card goes into its book and back, and nothing of it is left over', async () => {
  await pressCard()
  expect(copies()).toBe(1)
  await expect.poll(copies).toBe(0)
  show(false)
  expect(copies()).toBe(1)
  await expect.poll(copies).toBe(0)
})

test('the book’s own picture waits for the one of the card, the way out does not', async () => {
  await pressCard()
  // The opacity of the header and of the book's picture, in this order.
  const looks = () =>
    [...document.querySelectorAll('[data-phase] > *')].map((part) => getComputedStyle(part).opacity)
  expect(looks()).toEqual(['1', '0'])
  await expect.poll(looks).toEqual(['1', '1'])
})

test('a card that still waits for its picture lets the book show its own', () => {
  show(false, () => show(true))
  // Without its `src` the card has no picture to copy.
  root.querySelector('img')?.removeAttribute('src')
  root.querySelector('button')?.click()
  expect(copies()).toBe(0)
})

test('a picture lies over the book until the book’s own can be painted', async () => {
  await pressCard()
  let paint = () => {}
  // Comes after the press, which awaits a real `decode` itself. From here on decoding ends when
  // `paint` is called.
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockReturnValue(
    new Promise((resolve) => {
      paint = resolve
    }),
  )
  // All motion is over, yet the copy stays until the decoding ends.
  await Promise.all(document.getAnimations().map(({ finished }) => finished))
  expect(copies()).toBe(1)
  paint()
  await expect.poll(copies).toBe(0)
})

test('nothing moves for those who wish for less motion', async () => {
  // The query `all` always matches, so the question about less motion is answered with yes.
  vi.spyOn(window, 'matchMedia').mockReturnValue(matchMedia('all'))
  await pressCard()
  show(false)
  expect(copies()).toBe(0)
})
