import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Drawing } from '../../../../shared/stories/records'
import { setToken } from '../../../core/session/token'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import Coloring from './Coloring'
import { resetColoringCache } from './readiness'

const LINES =
  '<svg xmlns="http://www.w3.org/2000/svg" width="60" height="90"><path d="M30 0v90" stroke="#000"/></svg>'
const [RED, BLUE] = ['rgb(255,0,0)', 'rgb(0,0,255)']
const drawing = (layer: string): Drawing => ({
  ...{ id: 'd', page: 'owl.little', title: 'Owl', fills: {}, preview: 'p', source: 's', layer },
})

async function paper(colour: string): Promise<Blob> {
  const canvas = new OffscreenCanvas(60, 90)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('canvas')
  context.fillStyle = colour
  context.fillRect(0, 0, 60, 90)
  return canvas.convertToBlob()
}

/** What the service answers when it is asked for the family's drawings. */
let drawings: () => Promise<Response>
let isLineDown = false
const root = document.body.appendChild(document.createElement('div'))

beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  resetColoringCache()
  setToken(`${btoa('ann:1')}.signature`)
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.includes('/drawings/all')) return drawings()
    if (url.includes('/layer?f=red')) return new Response(await paper(RED))
    if (url.includes('/layer?f=blue')) return new Response(await paper(BLUE))
    if (url.endsWith('/coloring/ready'))
      return Response.json({ ready: { 'art:owl': { little: 'owl.little' } } })
    if (url.endsWith('/coloring/owl.little') && !isLineDown)
      return new Response(LINES, { headers: { 'Content-Type': 'image/svg+xml' } })
    return Response.json({}, { status: 503 })
  })
})
afterEach(() => {
  render(null, root)
  setToken(null)
  vi.unstubAllGlobals()
})

/** The colour of the paint in a corner of the page; nothing before there is a page. */
function paint(): string | undefined {
  const canvas = document.querySelector<HTMLCanvasElement>('[role=img] canvas')
  const pixel = canvas?.getContext('2d')?.getImageData(3, 3, 1, 1).data
  return pixel && `rgb(${pixel[0]},${pixel[1]},${pixel[2]})`
}
const press = async (text: string) => {
  const find = () => [...document.querySelectorAll('button')].find((one) => one.textContent?.includes(text))
  await expect.poll(find).toBeDefined()
  find()?.click()
}
const screen = { age: 4, ages: [4], onClose() {}, onSaved() {} }

test('what was painted before is there again once the line is back', async () => {
  drawings = async () => Promise.reject(new TypeError('Failed to fetch'))
  isLineDown = true
  const owl = { src: { art: 'owl' }, title: 'Owl', thumb: null }
  render(<Coloring pages={[owl]} {...screen} />, root)
  await press(translate('st.color.levelLittle'))
  await expect.poll(() => document.querySelector('[role=alert]')).not.toBeNull()

  isLineDown = false
  drawings = async () => Response.json({ drawings: [drawing('red')] })
  await press(translate('st.color.retry'))
  await expect.poll(paint).toBe(RED)
})

test('a drawing never opens as it was before its last save, however bad the line', async () => {
  drawings = async () => Promise.reject(new TypeError('Failed to fetch'))
  render(<Coloring pages={[]} drawing={drawing('red')} {...screen} />, root)
  await expect.poll(() => document.querySelector('[role=alert]')).not.toBeNull()

  const newest = Response.json({ drawings: [drawing('blue')] })
  drawings = () => new Promise((resolve) => setTimeout(resolve, 6_000, newest))
  await press(translate('st.color.retry'))
  await expect.poll(paint).toBeDefined()
  expect(paint()).toBe(BLUE)
})

test('a picture that is made when the screen has closed is shared no more', async () => {
  const shared: (string | undefined)[] = []
  const share = async ({ files }: ShareData) => void shared.push(files?.[0]?.name)
  Object.assign(navigator, { canShare: () => true, share })
  const toBlob = vi.spyOn(HTMLCanvasElement.prototype, 'toBlob')
  drawings = async () => Response.json({ drawings: [drawing('red')] })
  for (const title of ['Left', 'Open']) {
    toBlob.mockClear()
    render(<Coloring pages={[]} drawing={{ ...drawing('red'), title }} {...screen} />, root)
    await expect.poll(paint).toBe(RED)
    document.querySelector<HTMLElement>(`[aria-label="${translate('st.color.menu')}"]`)?.click()
    await press(translate('st.color.share'))
    await expect.poll(() => toBlob).toHaveBeenCalledOnce()
    if (title === 'Left') render(null, root)
  }
  await expect.poll(() => shared.at(-1)).toBe('Open.jpg')
  expect(shared).toHaveLength(1)
})
