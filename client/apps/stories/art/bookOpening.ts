/**
 * How a card becomes a book: its picture grows into the cover, and lies down in its card again. A copy of it moves
 * over both screens, so that neither has to wait. Where no card is in view, the screens fade.
 */

import type { RefObject } from 'preact'
import { useLayoutEffect } from 'preact/hooks'
import { isPageFree } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import { useLatest } from '../../../kit/latest'
import styles from './bookOpening.module.css'
import { takePressedCard } from './pressedCard'

const GROWING = { duration: 360, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' }
const LYING_DOWN = { duration: 260, easing: 'cubic-bezier(0.3, 0, 0.15, 1)' }
const FADING_MS = 160
/** The card's own words are gone, or come back, in this time. */
const WORDS_MS = 90

type Box = { left: number; top: number; width: number; height: number }

/** A picture on the screen: the window it is seen through, how that is cut, and where the whole picture lies. */
type Place = { image: HTMLImageElement; frame: Element; window: Box; corners: string; whole: Box }

/** Leads into the book on `screen`, and back to the card while the book still tells its story. */
export function useBookOpening(screen: RefObject<HTMLElement | null>, storyId: string) {
  const latestId = useLatest(storyId)
  useLayoutEffect(() => {
    const book = screen.current
    const pressed = takePressedCard()
    if (!book || wantsNoMotion()) return
    book.animate({ opacity: [0, 1] }, FADING_MS)
    if (pressed) grow(placeInCard(pressed.image, pressed.box), book)

    return () => {
      if (isMovedBySystem || !isPageFree()) return
      book.previousElementSibling?.animate({ opacity: [0, 1] }, FADING_MS)
      if (pressed?.card.isConnected && latestId.current === storyId) lieDown(book, pressed.card)
    }
  }, [])
}

const wantsNoMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

/** A finger that drew the page aside has seen the way back already. */
let isMovedBySystem = false
if (typeof window !== 'undefined') {
  const note = (event: PopStateEvent) => {
    isMovedBySystem = event.hasUAVisualTransition
  }
  // Before the step closes anything.
  addEventListener('popstate', note, { capture: true })
}

function grow(card: Place, book: HTMLElement) {
  const cover = coverOf(book)
  if (!cover) return
  const copy = copyOf(cover, card.image)
  const opening = classes(styles.opening)
  book.classList.add(opening)
  copy.animate({ opacity: [0, 1] }, WORDS_MS)
  takeAlong(card, cover)
  move(copy, [stateAt(card, cover), stateAt(cover, cover)], GROWING, () => book.classList.remove(opening))
}

/** The card's own picture goes the same way below, so that nobody sees it twice. */
function takeAlong({ image, frame, whole }: Place, { whole: drawn }: Place) {
  if (image.parentElement && getComputedStyle(image.parentElement).position === 'fixed') return
  const scale = drawn.height / whole.height
  const { left, top } = frame.getBoundingClientRect()
  const across = drawn.left - left + (left - whole.left) * scale
  const down = drawn.top - top + (top - whole.top) * scale
  const there = `translate(${across}px, ${down}px) scale(${scale})`
  frame.animate({ transform: ['none', there], transformOrigin: ['0 0', '0 0'] }, GROWING)
}

function lieDown(book: HTMLElement, card: HTMLElement) {
  const cover = coverOf(book)
  if (!cover) return
  const copy = copyOf(cover, cover.image)
  // What was read may still change the screen below.
  requestAnimationFrame(() => {
    const image = card.querySelector('img')
    const place = image && placeInCard(image)
    if (!place || !isInView(place.window)) return copy.remove()
    const delay = LYING_DOWN.duration - WORDS_MS
    copy.animate({ opacity: [1, 0] }, { duration: WORDS_MS, delay, fill: 'forwards' })
    move(copy, [stateAt(cover, cover), stateAt(place, cover)], LYING_DOWN)
  })
}

function move(copy: HTMLElement, states: Keyframe[], timing: typeof GROWING, landed = () => {}) {
  const movement = copy.animate(states, { ...timing, fill: 'forwards' })
  // Whoever presses again doesn't want to wait.
  const hurry = () => movement.finish()
  addEventListener('pointerdown', hurry)
  movement.onfinish = () => {
    removeEventListener('pointerdown', hurry)
    landed()
    copy.remove()
  }
}

/** The card may be gone by now, with the sheet it lay on. */
function placeInCard(image: HTMLImageElement, box: Box = image.getBoundingClientRect()): Place {
  const parent = image.parentElement ?? image
  const corners = getComputedStyle(parent).borderRadius || '0px'
  return { image, frame: parent.parentElement ?? parent, window: box, corners, whole: wholeOf(image, box) }
}

function coverOf(book: HTMLElement): Place | undefined {
  const image = book.querySelector<HTMLImageElement>('[data-phase="cover"] img, [data-phase="pages"] img')
  const frame = image?.closest('[data-phase] > *')
  if (!image || !frame) return undefined
  return { image, frame, window: frame.getBoundingClientRect(), corners: '0px', whole: wholeOf(image) }
}

/** A picture fills its box; what is cut off lies around it. */
function wholeOf(image: HTMLImageElement, box: Box = image.getBoundingClientRect()): Box {
  const { naturalWidth, naturalHeight } = image
  if (naturalWidth === 0) return box
  const scale = Math.max(box.width / naturalWidth, box.height / naturalHeight)
  const [width, height] = [naturalWidth * scale, naturalHeight * scale]
  const position = getComputedStyle(image).objectPosition || '50% 50%'
  const [across = 0.5, down = 0.5] = position.split(' ').map((share) => Number.parseFloat(share) / 100)
  return {
    left: box.left + (box.width - width) * across,
    top: box.top + (box.height - height) * down,
    width,
    height,
  }
}

const isInView = ({ top, height, width }: Box) => width > 0 && top < innerHeight && top + height > 0

/** The picture as it looks in the book, where it melts into the page. */
function copyOf({ frame, window, whole }: Place, { currentSrc }: HTMLImageElement): HTMLElement {
  const copy = Object.assign(new Image(), { src: currentSrc, alt: '', decoding: 'sync' })
  copy.className = classes(styles.copy)
  const melting = getComputedStyle(frame)
  const looks = {
    left: `${whole.left}px`,
    top: `${whole.top}px`,
    width: `${whole.width}px`,
    height: `${whole.height}px`,
    '-webkit-mask-image': melting.getPropertyValue('-webkit-mask-image'),
    '-webkit-mask-composite': melting.getPropertyValue('-webkit-mask-composite'),
    'mask-composite': melting.getPropertyValue('mask-composite'),
    '-webkit-mask-position': `${window.left - whole.left}px ${window.top - whole.top}px`,
    '-webkit-mask-size': `${window.width}px ${window.height}px`,
  }
  for (const [property, value] of Object.entries(looks)) copy.style.setProperty(property, value)
  document.body.append(copy)
  return copy
}

/** How the copy, drawn where the book has its picture, looks as if it lay in another place. */
function stateAt({ window, corners, whole }: Place, { whole: drawn }: Place): Keyframe {
  const scale = whole.height / drawn.height
  // The card may hold a wider version of the picture.
  const width = drawn.width * scale
  const left = whole.left + (whole.width - width) / 2
  const cuts = [
    window.top - whole.top,
    left + width - window.left - window.width,
    whole.top + whole.height - window.top - window.height,
    window.left - left,
  ].map((px) => `${Math.max(0, px) / scale}px`)
  const round = corners.replace(/[\d.]+(?=px)/g, (px) => String(Number(px) / scale))
  return {
    transform: `translate(${left - drawn.left}px, ${whole.top - drawn.top}px) scale(${scale})`,
    clipPath: `inset(${cuts.join(' ')} round ${round})`,
  }
}
