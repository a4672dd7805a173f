/**
 * How a card becomes a book: its picture grows into the cover, and lies down in its card again. A copy of it moves
 * over both screens, so that neither has to wait. Where no card is in view, the screens fade.
 */

import type { RefObject } from 'preact'
import { useLayoutEffect } from 'preact/hooks'
import { inTime, quietly } from '../../../core/platform/jobs'
import { isPageFree } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import { useLatest } from '../../../kit/latest'
import styles from './bookOpening.module.css'
import { takePressedCard } from './pressedCard'

const GROWING = { duration: 360, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' }
const LYING_DOWN = { duration: 260, easing: 'cubic-bezier(0.3, 0, 0.15, 1)' }
const FADING_MS = 160
/** The copy takes over from the card, words and all, or gives way to it, in this time. */
const WORDS_MS = 90
/** A book's own picture that takes longer than this to be ready isn't waited for. */
const READY_LIMIT_MS = 1_000

type Box = { left: number; top: number; width: number; height: number }

/** A picture on the screen: what moves with it, the window it is seen through, and where the whole picture lies. */
type Place = { image: HTMLImageElement; frame: HTMLElement; window: Box; whole: Box }

/** Leads into the book on `screen`, and back to the card while the book still tells its story. */
export function useBookOpening(screen: RefObject<HTMLElement | null>, storyId: string) {
  const latestId = useLatest(storyId)
  useLayoutEffect(() => {
    const book = screen.current
    const pressed = takePressedCard()
    if (!book || wantsNoMotion()) return
    book.animate({ opacity: [0, 1] }, FADING_MS)
    // A card that still waits for its picture has nothing to show on the way.
    if (pressed && pressed.image.naturalWidth > 0) grow(pressed.image, pressed.box, book)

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

function grow(image: HTMLImageElement, box: Box, book: HTMLElement) {
  const cover = coverOf(book)
  if (!cover) return
  const card = placeInCard(image, box)
  const copy = copyOf(cover, card.image)
  const opening = classes(styles.opening)
  book.classList.add(opening)
  copy.animate({ opacity: [0, 1] }, WORDS_MS)
  card.frame.animate([{}, { transform: fromCardTo(cover, card) }], GROWING)
  move(copy, [{ transform: fromCoverTo(card, cover) }, {}], GROWING, async () => {
    // By now the book may have drawn its cover anew. What isn't ready yet would be seen as a gap.
    const drawn = coverOf(book)?.image
    await inTime(
      quietly(() => drawn?.decode()),
      READY_LIMIT_MS,
      undefined,
    )
    book.classList.remove(opening)
  })
}

function lieDown(book: HTMLElement, pressed: HTMLElement) {
  const cover = coverOf(book)
  if (!cover) return
  const copy = copyOf(cover, cover.image)
  // What was read may still change the screen below.
  requestAnimationFrame(() => {
    const image = pressed.querySelector('img')
    const card = image && placeInCard(image)
    if (!card || !isInView(card.window)) return copy.remove()
    const delay = LYING_DOWN.duration - 2 * WORDS_MS
    copy.animate({ opacity: [1, 0] }, { duration: WORDS_MS, delay, fill: 'forwards' })
    card.frame.animate([{ transform: fromCardTo(cover, card) }, {}], LYING_DOWN)
    move(copy, [{}, { transform: fromCoverTo(card, cover) }], LYING_DOWN)
  })
}

/** Card and copy only ever move by `transform`: so they stay together, however busy the page is. */
function move(copy: HTMLElement, way: Keyframe[], timing: typeof GROWING, landed = async () => {}) {
  const movement = copy.animate(way, { ...timing, fill: 'forwards' })
  // Whoever presses again doesn't want to wait.
  const hurry = () => movement.finish()
  addEventListener('pointerdown', hurry)
  movement.onfinish = async () => {
    removeEventListener('pointerdown', hurry)
    await landed()
    copy.remove()
  }
}

/** The card may be gone by now, with the sheet it lay on. */
function placeInCard(image: HTMLImageElement, box: Box = image.getBoundingClientRect()): Place {
  const parent = image.parentElement ?? image
  // What stands still on the screen would leave its place if the card around it moved.
  const isFixed = getComputedStyle(parent).position === 'fixed'
  const frame = (!isFixed && parent.parentElement) || parent
  return { image, frame, window: box, whole: wholeOf(image, box) }
}

function coverOf(book: HTMLElement): Place | undefined {
  const image = book.querySelector<HTMLImageElement>('[data-phase="cover"] img, [data-phase="pages"] img')
  const frame = image?.closest<HTMLElement>('[data-phase] > *')
  if (!image || !frame) return undefined
  return { image, frame, window: frame.getBoundingClientRect(), whole: wholeOf(image) }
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

/** What the card shows of the book's picture; the card may hold a wider version of it. */
function sameOf({ whole }: Place, { whole: drawn }: Place) {
  const scale = whole.height / drawn.height
  return { scale, left: whole.left + (whole.width - drawn.width * scale) / 2, top: whole.top }
}

/** From where the book has its picture to where the card has it. */
function fromCoverTo(card: Place, cover: Place): string {
  const { scale, left, top } = sameOf(card, cover)
  return `translate(${left - cover.whole.left}px, ${top - cover.whole.top}px) scale(${scale})`
}

/** The way back, for the card itself. */
function fromCardTo(cover: Place, card: Place): string {
  const { scale, left, top } = sameOf(card, cover)
  const middle = centreOf(card.frame)
  const across = cover.whole.left - middle.x - (left - middle.x) / scale
  const down = cover.whole.top - middle.y - (top - middle.y) / scale
  return `translate(${across}px, ${down}px) scale(${1 / scale})`
}

function centreOf(element: HTMLElement) {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}
