/*
 * Mounts covers in a real page and waits for the picture that can be seen in the end. The cases
 * steer it through `localArtUrls`, swapping good and broken `data:` addresses between draws, or
 * through the list of media hosts. What they change lies in modules and would outlive a cover, so
 * it is put back after each case.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import clip from '../../../../service/data/video.mp4?url'
import { settled } from '../../../../tests/settled'
import { keepFile } from '../../../core/storage/keepFile'
import '../look/tokens.css'
import { localArtUrls, setLocalArtOnly } from '../media/addresses'
import { changeArt } from '../media/artCache'
import { setupCdnChoice } from '../media/cdn'
import { Cover, type CoverProps } from './Cover'
import { forgetArtLoaded } from './loaded'

const told = vi.fn()
// The mock is lifted above the imports, before `told` has a value. The arrow reads it at the call,
// when it is there.
vi.mock('../../../core/reports/probe', () => ({ probeCdn: (...report: unknown[]) => told(...report) }))

const picture = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"><path fill="${color}" d="M0 0h8v8H0z"/></svg>`)}`
const BROKEN = 'data:image/png,broken'

let root: HTMLElement
let isHidden: boolean
beforeEach(() => {
  root = document.createElement('div')
  root.style.cssText = 'width: 100px; height: 100px'
  document.body.append(root)
  isHidden = false
  // Lets a case put the page to sleep and wake it by setting `isHidden`.
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => isHidden)
})
afterEach(() => {
  render(null, root)
  root.remove()
  setLocalArtOnly(false)
  for (const key of Object.keys(localArtUrls)) delete localArtUrls[key]
  vi.restoreAllMocks()
})

const draw = (props: Partial<CoverProps>) => render(<Cover id="owl" art="owl" {...props} />, root)
/** The picture that can be seen, once there is one. */
const shown = () =>
  expect.poll(
    () =>
      [...root.querySelectorAll('img')].find(
        (each) => each.complete && each.naturalWidth > 0 && getComputedStyle(each).opacity === '1',
      )?.src,
  )
/**
 * Pictures are `img` elements even when their data is SVG, so an `svg` in the tree is the
 * placeholder's icon.
 */
const hasIcon = () => expect.poll(() => root.querySelector('svg')).not.toBeNull()

test('a dead media host costs a moment, and is told of once the picture came from elsewhere', async () => {
  const dead = `${location.origin}/dead`
  setupCdnChoice({ cdns: [dead, location.origin], stories: [] })
  // No local address is set for this art, so it is built from the hosts in their order: first the
  // dead one, then the page's own.
  draw({ art: 'hedgehog' })
  expect(told).not.toHaveBeenCalled()
  await shown().toBe(`${location.origin}/api/stories/art/hedgehog`)
  await expect
    .poll(() => told.mock.calls)
    .toEqual([[`${dead}/api/stories/art/hedgehog`, 'обложка', expect.any(String)]])
  setupCdnChoice({ cdns: [], stories: [] })
  // What is shown stays, wherever later pictures come from.
  await settled()
  await shown().toBe(`${location.origin}/api/stories/art/hedgehog`)
})

test('a wide picture that fails gives way to the large one, and that to the plain one', async () => {
  // The cover asks for `owl:wide`, then `owl:hd`, then `owl`. The two broken addresses differ, so
  // each step is a load of its own.
  Object.assign(localArtUrls, { 'owl:wide': BROKEN, 'owl:hd': `${BROKEN}-too`, owl: picture('red') })
  draw({ wide: true, imgWide: true, imgHd: true })
  await shown().toBe(localArtUrls.owl)
})

test('an error that nobody could see is no failure: the cover comes when the page wakes', async () => {
  isHidden = true
  localArtUrls.owl = BROKEN
  // An image's error doesn't bubble, so the root catches it on the way down, and listens before
  // the cover is drawn.
  const failed = new Promise((done) => root.addEventListener('error', done, { capture: true, once: true }))
  draw({})
  await failed
  await settled()
  expect(root.querySelector('svg')).toBeNull()
  localArtUrls.owl = picture('blue')
  // Must change before the event, whose listeners may read `document.hidden`.
  isHidden = false
  document.dispatchEvent(new Event('visibilitychange'))
  await shown().toBe(localArtUrls.owl)
})

test('a broken cover shows its drawing, and tries again when the network returns', async () => {
  localArtUrls.owl = BROKEN
  draw({})
  await hasIcon()
  localArtUrls.owl = picture('green')
  window.dispatchEvent(new Event('online'))
  await shown().toBe(localArtUrls.owl)
})

test('without a network, the cover of a saved story comes from the device', async () => {
  const drawn = await (await fetch(picture('olive'))).blob()
  // The picture goes into the cache and not into `localArtUrls`, so a `blob:` address shows that
  // the cover read it back.
  await keepFile(drawn, (blob) => changeArt('saved', () => ({ blob, story: 'saved' })))
  draw({ art: 'saved', imgHd: true })
  await shown().toMatch(/^blob:/)
})

test('a page that brings its own pictures asks the network for none', async () => {
  setLocalArtOnly(true)
  draw({ imgHd: true, anim: true })
  await hasIcon()
  expect(root.querySelectorAll('img, video')).toHaveLength(0)
  // Just the large copy exists, and the next draw doesn't ask for `imgHd`: the cover still falls
  // back to it as the last choice.
  localArtUrls['owl:hd'] = picture('teal')
  draw({ size: 40 })
  await shown().toBe(localArtUrls['owl:hd'])
  forgetArtLoaded(`${localArtUrls['owl:hd']}`)
})

test('a cover loads when it comes near the window', async () => {
  localArtUrls.owl = picture('gold')
  root.style.cssText = 'height: 300px; overflow: auto'
  render(
    <div style={{ paddingBlockStart: '2000px', height: '2200px' }}>
      <Cover id="owl" art="owl" />
    </div>,
    root,
  )
  await settled()
  expect(root.querySelector('img')).toBeNull()
  // The cover starts at 2000px and the box is 300px high. At 0 the box and its margin of 200px
  // reach 500px; at 1600 they reach 2100px, past the cover's top.
  root.scrollTo(0, 1600)
  await shown().toBe(localArtUrls.owl)
})

test('a cover moves only while somebody can see it', async () => {
  localArtUrls['owl:anim'] = clip
  localArtUrls.owl = picture('plum')
  root.style.cssText = 'height: 300px; overflow: auto'
  render(
    <div style={{ height: '100px', marginBlockEnd: '3000px' }}>
      <Cover id="owl" art="owl" anim />
    </div>,
    root,
  )
  const video = () => root.querySelector('video')
  await expect.poll(() => video()?.paused).toBe(false)
  // Stands for a dialog over the page: the clip pauses but stays in place.
  root.inert = true
  await expect.poll(() => video()?.paused).toBe(true)
  root.inert = false
  await expect.poll(() => video()?.paused).toBe(false)
  // The cover ends at 100px, far beyond the margin of 200px above the box, so its clip is removed
  // and not just paused.
  root.scrollTo(0, 2000)
  await expect.poll(video).toBeNull()
  root.scrollTo(0, 0)
  await expect.poll(() => video()?.paused).toBe(false)
})
