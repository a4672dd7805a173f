/*
 * Checks in a real browser how `DragBoard` turns drags, taps and stray fingers into drops. `Toys`
 * plays the part of a game: it logs each drop in `drops` and marks the ball as placed, which is
 * what keeps it from gliding home. Each test starts with an empty log and a fresh drawing, and
 * works through real layout, so the size of the root matters.
 */
import { render } from 'preact'
import { useState } from 'preact/hooks'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { settled } from '../../../../../tests/settled'
import { DragBoard } from './DragBoard'
import type { FullBox } from './geometry'

const STAGE_PX = 300
/**
 * They share the strip from 70 to 80 per cent; their centres are at 65 and 80.
 */
const HOUSES: FullBox[] = [
  [0.5, 0.1, 0.3, 0.5],
  [0.7, 0.1, 0.2, 0.5],
]
const root = document.body.appendChild(document.createElement('div'))
let drops: [item: number, target: number][]

/** Two balls and two houses that overlap; a ball that was dropped stays there. */
function Toys() {
  const [placed, setPlaced] = useState<Record<number, number>>({})
  return (
    <DragBoard
      items={[20, 40].map((y, index) => {
        // House 0 is a valid place, so only a missing entry becomes -1, and that finds no house.
        const house = HOUSES[placed[index] ?? -1]
        return {
          picture: 'o',
          label: `ball ${index}`,
          home: { x: 20, y },
          placed: house && { x: house[0] * 100, y: 30 },
          width: 10,
        }
      })}
      targets={HOUSES.map((box, index) => ({ box, label: `house ${index}` }))}
      onDrop={(item, target) => {
        drops.push([item, target])
        setPlaced((last) => ({ ...last, [item]: target }))
      }}
    />
  )
}

const button = (label: string) => {
  const found = root.querySelector<HTMLElement>(`[aria-label="${label}"]`)
  if (!found) throw new Error(`No ${label}`)
  return found
}
/** Lets a ball go at a point in per cent of the stage. */
const drag = (label: string, x: number, y: number) =>
  userEvent.dragAndDrop(button(label), root, {
    targetPosition: { x: (x / 100) * STAGE_PX, y: (y / 100) * (STAGE_PX / 1.5) },
  })

beforeEach(async () => {
  drops = []
  root.style.cssText = `position: relative; width: ${STAGE_PX}px; height: ${STAGE_PX / 1.5}px; container-type: size`
  render(<Toys />, root)
  await settled()
})
// Unmounting drops the state of `Toys`, so no ball stays placed for the next test.
afterEach(() => render(null, root))

// The point at 76 lies in both houses, 11 from the centre of house 0 and 4 from that of house 1,
// so house 1 wins. House 0 begins at 50, yet 47 still counts for it and 45 doesn't: a place
// reaches a little beyond its box.
test('a thing goes to the nearest place around the finger, and home from anywhere else', async () => {
  await drag('ball 0', 45, 30)
  expect(drops).toEqual([])
  await drag('ball 0', 76, 35)
  expect(drops).toEqual([[0, 1]])
  await drag('ball 1', 47, 35)
  expect(drops).toEqual([
    [0, 1],
    [1, 0],
  ])
})

test('a thing that is tapped goes where the next tap is', async () => {
  // Nothing is selected yet, so a tap on a house must not drop anything.
  button('house 0').click()
  expect(drops).toEqual([])
  button('ball 1').click()
  await settled()
  expect(button('ball 1').getAttribute('aria-pressed')).toBe('true')
  button('house 0').click()
  await settled()
  // The placed ball is disabled, so it can't be taken again.
  expect([drops, button('ball 1').hasAttribute('disabled')]).toEqual([[[1, 0]], true])
})

test('a second finger changes nothing while the first one holds a thing', async () => {
  const second = (type: string, on: HTMLElement, x = 0) =>
    on.dispatchEvent(new PointerEvent(type, { pointerId: 7, clientX: x, clientY: 60, bubbles: true }))
  const interfere = () => {
    second('pointerdown', button('ball 1'))
    second('pointermove', button('ball 1'), 0.6 * STAGE_PX)
    second('pointerup', button('ball 1'), 0.6 * STAGE_PX)
    second('pointerdown', button('house 1'))
  }
  // The capture tells that the first finger holds the ball, so the second one comes in the middle
  // of the drag. `once` keeps it to a single time.
  root.addEventListener('gotpointercapture', interfere, { once: true })
  await drag('ball 0', 60, 30)
  await settled()
  // Only the first finger's drop counts, and ball 1 was not left selected by the second.
  expect([drops, root.querySelector('[aria-pressed=true]')]).toEqual([[[0, 0]], null])
})
