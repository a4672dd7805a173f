import '../../look/tokens.css'
import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Spot } from '../../../../../shared/stories/records'
import { pass, settled } from '../../../../../tests/settled'
import { SPOT_FRAME_MS, SPOT_RING_MS } from '../../content/spots'
import { SceneSpots, type SceneSpotsProps } from './SceneSpots'

let root: HTMLElement

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  root = document.body.appendChild(document.createElement('div'))
  root.style.cssText = 'position: relative; width: 300px; height: 300px'
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
})

afterEach(() => {
  render(null, root)
  root.remove()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const show = (spots: Spot[], inputs: Partial<SceneSpotsProps> = {}) => {
  render(<SceneSpots art="pond" spots={spots} {...inputs} />, root)
  return settled()
}
const spots = () => [...root.querySelectorAll('button')]
const pictureOf = (spot?: HTMLElement) =>
  [...(spot?.querySelectorAll('span') ?? [])].find((part) => part.style.backgroundImage)?.style
    .backgroundPosition

test('a touched place runs through its pictures and, touched again, back', async () => {
  const onMoved = vi.fn()
  const local = { 'pond:spot:frog': 'data:,' }
  await show([{ film: 'frog', frames: 4, box: [0, 0, 0.5] }], { local, onMoved })
  const [frog] = spots()
  frog?.click()
  await pass(4 * SPOT_FRAME_MS)
  expect([pictureOf(frog), frog?.ariaPressed]).toEqual(['100% 0px', 'true'])
  expect(onMoved).toHaveBeenLastCalledWith(true)
  frog?.click()
  await pass(4 * SPOT_FRAME_MS)
  expect(pictureOf(frog)).toBe(undefined)
  expect(onMoved).toHaveBeenLastCalledWith(false)
})

const playsFilms = document.createElement('video').canPlayType('video/mp4; codecs="avc1.42E01E"') !== ''

test.runIf(playsFilms)('a touched lamp goes out, and on again', { tags: 'sure-playback' }, async () => {
  vi.restoreAllMocks()
  const onMoved = vi.fn()
  await show([{ film: 'lamp', back: 'lamp-back', box: [0, 0, 1, 1] }], { art: 'hedgehog-1', onMoved })
  const [out] = root.querySelectorAll('video')
  spots()[0]?.click()
  await expect.poll(() => [out?.ended, out?.style.opacity]).toEqual([true, '1'])
  expect(onMoved.mock.calls).toEqual([[true]])
  spots()[0]?.click()
  await expect.poll(() => onMoved).toHaveBeenLastCalledWith(false)
  expect(out?.style.opacity).toBe('0')
})

test('a place touched in haste shows the film of the last touch', async () => {
  const refuse = new Map<HTMLMediaElement, () => void>()
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(function (this: HTMLMediaElement) {
    return new Promise((_, reject) => refuse.set(this, () => reject(new DOMException('', 'AbortError'))))
  })
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    refuse.get(this)?.()
  })
  const onMoved = vi.fn()
  const local = { 'pond:spot:dusk': 'data:,', 'pond:spot:dawn': 'data:,' }
  await show([{ film: 'dusk', back: 'dawn', box: [0, 0, 1] }], { local, onMoved })
  for (let touch = 0; touch < 3; touch += 1) {
    spots()[0]?.click()
    await settled()
  }
  const opacities = [...root.querySelectorAll('video')].map((film) => film.style.opacity)
  expect([opacities, onMoved.mock.lastCall]).toEqual([['1', '0'], [true]])
})

test('a film that is not on the device stays away, its sound does not', async () => {
  await show([{ film: 'frog', frames: 4, sfx: 'croak', box: [0, 0, 0.5] }], { local: {} })
  spots()[0]?.click()
  await pass(200)
  expect(pictureOf(spots()[0])).toBe(undefined)
  expect(HTMLMediaElement.prototype.play).toHaveBeenCalledTimes(1)
})

test('of two places the smaller takes the finger, and each touch leaves a ring', async () => {
  await show([
    { id: 'drum', box: [0.4, 0.4, 0.2] },
    { id: 'wind', box: [0, 0, 1] },
  ])
  const touched = document.elementFromPoint(
    root.getBoundingClientRect().left + 150,
    root.getBoundingClientRect().top + 150,
  )
  const drum = touched?.closest('button') ?? expect.fail('nothing to touch')
  expect(drum.style.width).toBe('20%')
  const before = drum.querySelectorAll('span').length
  drum.click()
  drum.click()
  await settled()
  const sparkles = 5
  expect(drum.querySelectorAll('span').length).toBe(before - sparkles + 2)
  await pass(SPOT_RING_MS)
  expect(drum.querySelectorAll('span').length).toBe(0)
})
