/*
 * Draws real pictures in a browser page and judges them by the colours read back from the canvas.
 * Each test makes its renderer through the same factory and hands it frames by hand, so `dt` alone
 * decides how much time has passed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { CanvasMode, NightLightFrame } from './frame'
import { makeNightLightRenderer } from './renderer'

const FRAME: NightLightFrame = {
  tone: 'warm',
  gain: 0.8,
  env: 0.5,
  pulse: 1,
  activeSlot: 0,
  slotCount: 4,
  room: 1,
  reducedMotion: false,
  dt: 0.016,
}

afterEach(() => {
  // A mock left on the WebGL prototype would refuse the shaders of later tests too.
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

function makeRenderer(mode: CanvasMode) {
  const canvas = document.body.appendChild(document.createElement('canvas'))
  Object.assign(canvas.style, { width: '200px', height: '400px' })
  return makeNightLightRenderer(canvas, mode)
}

/** The red, green and blue at a place, in shares of the canvas. */
function colourAt(canvas: HTMLCanvasElement, across: number, down: number) {
  const copy = document.createElement('canvas')
  copy.width = canvas.width
  copy.height = canvas.height
  const page = copy.getContext('2d')
  page?.drawImage(canvas, 0, 0)
  // WebGL may drop its picture once the page has been shown, so the copy is taken in the same task
  // as the drawing.
  return [...(page?.getImageData(across * copy.width, down * copy.height, 1, 1).data ?? [])].slice(0, 3)
}

const fails = {
  'with WebGL': () => {},
  'whose drawing program is refused': () =>
    vi.spyOn(WebGLRenderingContext.prototype, 'getShaderParameter').mockReturnValue(false),
}

test.each(Object.entries(fails))('the orb glows on a page %s', (_, prepare) => {
  prepare()
  const renderer = makeRenderer('orb')
  expect(renderer.canvas.isConnected).toBe(true)
  expect(renderer.render(FRAME)).toBe(true)
  // With `room` at 1 the orb hangs at 0.45 of the height, so this is its middle.
  const [red = 0, , blue = 0] = colourAt(renderer.canvas, 0.5, 0.45)
  expect(red).toBeGreaterThan(150)
  expect(red).toBeGreaterThan(blue)
  renderer.render({ ...FRAME, gain: 0 })
  expect(colourAt(renderer.canvas, 0.5, 0.45)).toEqual([0, 0, 0])
})

test('the cloud of whoever speaks grows bright, and nothing is drawn that nobody could see', () => {
  const renderer = makeRenderer('heroes')
  const brightness = () => colourAt(renderer.canvas, 0.78, 0.38).reduce((sum, part) => sum + part, 0)
  const frame = { ...FRAME, activeSlot: 2 }
  renderer.render(frame)
  const before = brightness()
  for (let second = 0; second < 3; second += 0.05) renderer.render({ ...frame, dt: 0.05 })
  expect(brightness()).toBeGreaterThan(1.5 * before)
  const still = { ...frame, pulse: 0, reducedMotion: true }
  // The second frame equals the first and no time moves it, so it must answer false.
  expect([renderer.render(still), renderer.render(still)]).toEqual([true, false])
})
