/*
 * Plays fingers on a real canvas and looks at the colours that result, so it needs a browser.
 * Pointer events go to the area, followHand turns them into fills, strokes or zoom, and the
 * painting keeps the steps to undo. The tests change tool and colour between the events, and the
 * setup builds a new page for each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStore } from '../../../core/platform/store'
import { followHand, type Tool } from './hand'
import { createLayer } from './layer'
import { createPainting, type Painting } from './painting'
import { segmentRegions } from './regions'
import { WHOLE_PAGE } from './zoom'

const SIDE = 200
const [RED, BLUE, WHITE] = ['#e53935', '#1e88e5', '#ffffff']

let painting: Painting
let area: HTMLElement
let tool: Tool
let colour: string
let stop: () => void
const zoom = createStore(WHOLE_PAGE)

/** A page of two halves, seen in its own size. */
beforeEach(() => {
  vi.stubGlobal('fetch', async () => new Response(null, { status: 503 }))
  area = document.createElement('div')
  // In the corner of the window, so that a place on the screen is the same place on the canvas.
  area.style.cssText = `position: fixed; inset: 0 auto auto 0; width: ${SIDE}px; height: ${SIDE}px`
  document.body.replaceChildren(area)
  // The browser refuses to capture a pointer that isn't really down, and these events are made by
  // script.
  area.setPointerCapture = () => {}
  const layer = createLayer(SIDE, SIDE)
  area.append(layer.canvas)

  const lines = new Uint8ClampedArray(SIDE * SIDE * 4).fill(255)
  // Columns 99 and 100 from top to bottom are the line between the halves.
  for (let row = 0; row < SIDE; row++) lines.fill(0, (row * SIDE + 99) * 4, (row * SIDE + 101) * 4)
  const sheet = {
    blob: new Blob(),
    url: '',
    sheet: new Image(),
    nw: SIDE,
    nh: SIDE,
    w: SIDE,
    h: SIDE,
    regions: segmentRegions(lines, SIDE, SIDE),
  }
  painting = createPainting({ page: 'p', title: 'Owl', sheet, layer, onSaved: () => {} })
  // The store is shared by the tests, so a zoom from one would move the places in the next.
  zoom.set(WHOLE_PAGE)
  ;[tool, colour] = ['fill', RED]
  stop = followHand({
    area,
    page: layer.canvas,
    painting,
    zoom,
    // Read anew at every call, so a test can switch tools without starting over. A marker of this
    // size is 0.03 × 200 = 6 px wide.
    held: () => ({ tool, size: 1, colour, canPeek: false }),
    onPeek: () => {},
    onRing: () => {},
    onTouch: () => {},
  })
})
afterEach(() => {
  stop()
  painting.rest(true)
  vi.unstubAllGlobals()
})

function finger(type: 'down' | 'move' | 'up' | 'cancel', clientX: number, clientY = 100, pointerId = 1) {
  const isPrimary = pointerId === 1
  area.dispatchEvent(new PointerEvent(`pointer${type}`, { clientX, clientY, pointerId, isPrimary }))
}
function drag(from: number, to: number) {
  finger('down', from)
  finger('move', to)
  finger('up', to)
}
/** The colour at a place of the canvas, which the copy of its pixels must agree with. */
function at(x: number, y = 100) {
  const { context, pixels } = painting.layer
  const { data } = context.getImageData(x, y, 1, 1)
  // Strokes and fills must leave canvas and copy alike, or a later undo would bring back wrong
  // pixels.
  expect(new Uint32Array(data.buffer)[0]).toBe(pixels[y * SIDE + x])
  return `#${[...data.subarray(0, 3)].map((value) => value.toString(16).padStart(2, '0')).join('')}`
}

// 8 px is still a tap, 20 px is not; the limit is 12.
test('a tap fills the part under the lifted finger; a finger that wanders fills nothing', () => {
  drag(50, 58)
  expect([at(10), at(150)]).toEqual([RED, WHITE])
  colour = BLUE
  drag(50, 70)
  expect(at(10)).toBe(RED)
  drag(150, 150)
  expect([at(10), at(150)]).toEqual([RED, BLUE])
  // Two steps are enough, as the wandering finger left none.
  painting.undo()
  painting.undo()
  expect([at(10), at(150)]).toEqual([WHITE, WHITE])
})

test('a stroke stays when the finger lifts, and vanishes when a second one comes to zoom', () => {
  tool = 'marker'
  drag(20, 80)
  expect([at(50), at(50, 20)]).toEqual([RED, WHITE])

  colour = BLUE
  finger('down', 20)
  finger('move', 60)
  // The fingers are now 100 px apart; the move to 180 makes it 120, hence the zoom of 1.2.
  finger('down', 160, 100, 2)
  expect(at(50)).toBe(RED)
  finger('move', 180, 100, 2)
  finger('up', 180, 100, 2)
  // The finger that stays down after a zoom must not go on painting: 85 lies just beyond the red
  // stroke.
  finger('move', 90)
  finger('up', 90)
  expect([at(85), zoom.get().s]).toEqual([WHITE, 1.2])
  // Takes back the red stroke, which shows that the blue one left no step.
  painting.undo()
  expect(at(50)).toBe(WHITE)
})

test('the eraser rubs where it goes, and a tap of it clears a whole part', () => {
  drag(50, 50)
  tool = 'eraser'
  drag(20, 60)
  expect([at(40), at(40, 20)]).toEqual([WHITE, RED])
  drag(50, 52)
  expect(at(40, 20)).toBe(WHITE)
})

test('thirty steps can be taken back', () => {
  for (let step = 0; step < 31; step++) {
    colour = step % 2 ? BLUE : RED
    drag(50, 50)
  }
  while (painting.layer.undo.length > 0) painting.undo()
  // The first of the 31 fills was red and can't be undone any more.
  expect(at(50)).toBe(RED)
})
