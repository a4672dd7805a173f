import { render } from 'preact'
import { expect, test } from 'vitest'
import { createStore } from '../../../core/platform/store'
import { createLayer } from './layer'
import { PaintCanvas } from './PaintCanvas'
import { createPainting } from './painting'
import { segmentRegions } from './regions'
import { WHOLE_PAGE } from './zoom'

const SIDE = 200

test('the eraser shows its size beneath the finger', async () => {
  const root = document.body.appendChild(document.createElement('div'))
  root.style.cssText = `position: fixed; inset: 0 auto auto 0; width: ${SIDE}px; height: ${SIDE}px`
  const white = new Uint8ClampedArray(SIDE * SIDE * 4).fill(255)
  const sheet = {
    blob: new Blob(),
    url: '',
    sheet: new Image(),
    nw: SIDE,
    nh: SIDE,
    w: SIDE,
    h: SIDE,
    regions: segmentRegions(white, SIDE, SIDE),
  }
  const layer = createLayer(SIDE, SIDE)
  render(
    <PaintCanvas
      painting={createPainting({ page: 'p', title: 'Owl', sheet, layer, onSaved: () => {} })}
      label="Owl"
      held={{ tool: 'eraser', size: 1, colour: '' }}
      zoom={createStore(WHOLE_PAGE)}
      isPeeking={false}
      hasEntrance={false}
      onTouch={() => {}}
    />,
    root,
  )
  const area = root.firstElementChild
  if (!(area instanceof HTMLElement)) throw new Error('There is no page.')
  area.setPointerCapture = () => {}
  const touch = { clientX: 90, clientY: 70, isPrimary: true, pointerId: 1, bubbles: true }
  await expect
    .poll(() => {
      area.dispatchEvent(new PointerEvent('pointerdown', touch))
      area.dispatchEvent(new PointerEvent('pointermove', touch))
      return area.querySelector('i')
    })
    .not.toBe(null)
  const { x, y, width = 0, height = 0 } = area.querySelector('i')?.getBoundingClientRect() ?? {}
  expect(width).toBeGreaterThan(0)
  expect([x, y]).toEqual([90 - width / 2, 70 - height / 2])
  render(null, root)
  root.remove()
})
