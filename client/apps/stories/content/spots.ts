/** The places in a picture that answer a finger. */

import type { Box, FilmSpot, Point, Spot } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { artPath, sfxKey, sfxPath } from '../media/addresses'
import { mediaUrl, reportImageFailure } from '../media/cdn'

export const SPOT_FRAME_MS = 110
export const SPOT_RING_MS = 700

/** Sparkles that lie on a spot: left and top in per cent, delay in seconds. */
export const SPOT_DUST: readonly (readonly [left: number, top: number, delay: number])[] = [
  [22, 62, 0],
  [52, 30, 0.7],
  [74, 55, 1.4],
  [38, 42, 2.1],
  [62, 72, 2.6],
]

export const isFilmSpot = (spot: Spot): spot is FilmSpot => 'film' in spot && Boolean(spot.film)

/** The name of a spot's film among the copies on the device. */
export const spotKey = (art: string, film: string) => `${art}:spot:${film}`
export const spotPath = (art: string, film: string) => `${artPath(art)}?spot=${encodeURIComponent(film)}`

const percent = (fraction: number) => `${Math.round(fraction * 1e5) / 1e3}%`

export function spotBoxStyle([x, y, width, height = width]: Box) {
  return { left: percent(x), top: percent(y), width: percent(width), height: percent(height) }
}

export function spotClipStyle(shape: 'oval' | Point[] | undefined) {
  if (shape === 'oval') return { borderRadius: '50%' }
  if (!Array.isArray(shape)) return {}
  return { '--shape': `polygon(${shape.map(([x, y]) => `${percent(x)} ${percent(y)}`).join(', ')})` }
}

const TOUCHES = 0.001

/** Lets a box fade into the picture, except where it touches the picture's own edge. */
export function edgeMask([x, y, width, height = width]: Box) {
  const across = fade('right', x > TOUCHES, x + width < 1 - TOUCHES)
  const down = fade('bottom', y > TOUCHES, y + height < 1 - TOUCHES)
  const image = `${across}, ${down}`
  // Chrome before 120 knows only the prefixed names.
  return {
    WebkitMaskImage: image,
    WebkitMaskComposite: 'source-in',
    maskImage: image,
    maskComposite: 'intersect',
  }
}

function fade(direction: 'right' | 'bottom', atStart: boolean, atEnd: boolean) {
  const end = (isFading: boolean) => (isFading ? 'transparent' : '#000')
  return `linear-gradient(to ${direction}, ${end(atStart)}, #000 10%, #000 90%, ${end(atEnd)})`
}

export const boxArea = ([, , width, height = width]: Box) => width * height
export const spotHitBox = (spot: Spot): Box => (isFilmSpot(spot) && spot.hit?.box) || spot.box
/** A film that moves the whole width of the picture and is touched in one place of it. */
export const isBackdrop = (spot: Spot) =>
  isFilmSpot(spot) && Boolean(spot.back) && Boolean(spot.hit) && spot.box[2] === 1

/** A sound from the copies on this device, else from the chosen media host. */
export const sfxUrl = (local: Record<string, string> | null | undefined, id: string): string =>
  local?.[sfxKey(id)] ?? mediaUrl(sfxPath(id))

/** Plays a sound; when its media host fails, once more from the address that `fallback` then gives. */
export function playSpotSound(
  url: string,
  fallback: () => string,
  onAudio?: (audio: HTMLAudioElement) => void,
): void {
  play(
    url,
    () => {
      if (!reportImageFailure(url, 'звук')) return
      const next = fallback()
      if (next !== url) play(next, () => {}, onAudio)
    },
    onAudio,
  )
}

function play(url: string, onFail: () => void, onAudio?: (audio: HTMLAudioElement) => void) {
  const audio = new Audio(url)
  let hasFailed = false
  const fail = () => {
    if (hasFailed) return
    hasFailed = true
    onFail()
  }
  audio.addEventListener('error', fail, { once: true })
  onAudio?.(audio)
  void quietly(() => audio.play().catch(fail))
}
