/*
 * Drives the kit's controls in a real browser, because focus, measured widths and fonts decide the
 * results. Each test draws into a fresh `root`, and what a slider or a calendar reports is
 * gathered in `chosen`. Where a control settles only after drawing, the test awaits `settled` or
 * polls before it looks.
 */
import nunito from '@fontsource-variable/nunito/files/nunito-latin-wght-normal.woff2?url'
import { render } from 'preact'
import { useState } from 'preact/hooks'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { settled } from '../../tests/settled'
import { FitText } from './FitText'
import { MonthPick } from './MonthPick'
import { Segmented } from './Segmented'
import { Slider } from './Slider'

let root: HTMLElement
let chosen: unknown[]

beforeEach(() => {
  root = document.body.appendChild(document.createElement('div'))
  chosen = []
})
afterEach(() => {
  render(null, root)
  root.remove()
  // The direction is set on the document, which outlives `root`: left at rtl, it would turn the
  // arrow keys and sliders of later tests round.
  document.documentElement.dir = ''
})

/**
 * Keeps the value as an owner would, so that each choice is drawn again with the new one.
 */
function Choice({ at }: { at: string }) {
  const [value, setValue] = useState(at)
  const items = ['a', 'b', 'c'].map((item) => [item, item] as const)
  return <Segmented value={value} items={items} onChange={setValue} />
}

test('the arrow keys go round a choice, and an unknown value is entered at its first part', async () => {
  render(<Choice at="?" />, root)
  await userEvent.tab()
  const focused = () => document.activeElement?.textContent
  expect(focused()).toBe('a')
  const path: unknown[] = []
  // With three parts in a left-to-right page, left from the first wraps to (0 - 1 + 3) % 3 = 2,
  // and right from there to (2 + 1) % 3 = 0.
  for (const key of ['ArrowLeft', 'ArrowRight', 'End', 'Home']) {
    await userEvent.keyboard(`{${key}}`)
    path.push(focused())
  }
  expect(path).toEqual(['c', 'a', 'c', 'a'])
})

// At 12.4 the nearest step of 5 is 10, as the middle is 12.5. From the right the same spot is
// 87.6, just past the middle 87.5, and so becomes 90.
test.each<[dir: string, value: number]>([
  ['ltr', 10],
  ['rtl', 90],
])('%s, a finger near the left end sets a slider to %d', async (dir, value) => {
  document.documentElement.dir = dir
  render(
    <div style={{ width: '300px' }}>
      <Slider value={50} min={0} max={100} step={5} label="light" slim onChange={(now) => chosen.push(now)} />
    </div>,
    root,
  )
  await settled()
  // 14 px is half the knob: 12.4 % of the way is left of the middle between two steps.
  const track = page.getByRole('slider', { name: 'light' }).element().parentElement
  const left = track?.getBoundingClientRect().left ?? 0
  // The knob's middle travels 300 - 28 = 272 px, so the finger lands about 47.7 px from the left
  // in both directions.
  const clientX = left + 14 + 0.124 * (300 - 28)
  track?.dispatchEvent(new PointerEvent('pointerdown', { clientX, pointerId: 1, bubbles: true }))
  expect(chosen).toEqual([value])
})

test('days and months outside the limits cannot be chosen', async () => {
  // Months count from 0 here, so this is March; the limits below are written with months from 1.
  const month = new Date(2024, 2, 15)
  render(
    <MonthPick
      month={month}
      min="2024-03-10"
      max="2024-05-02"
      onMonth={() => {}}
      onDay={(day) => chosen.push(day)}
    />,
    root,
  )
  const buttons = () => [...root.querySelectorAll('button')]
  const day = (name: string) => buttons().find((button) => button.textContent === name)
  expect([day('9')?.disabled, day('10')?.disabled]).toEqual([true, false])
  // The first and third buttons lead to the months before and after: February lies wholly before
  // the limit, April within it.
  expect([buttons()[0]?.disabled, buttons()[2]?.disabled]).toEqual([true, false])
  day('10')?.click()
  expect(chosen).toEqual(['2024-03-10'])

  // The second button opens the choice of months. The three buttons of the head stay in front, so
  // the slice leaves January at index 0.
  buttons()[1]?.click()
  await settled()
  const open = buttons()
    .slice(3)
    .flatMap((button, index) => (button.disabled ? [] : [index + 1]))
  // March and May stay open although the limits cut into both: one allowed day is enough.
  expect(open).toEqual([3, 4, 5])
})

test('a long word grows smaller until it fits, but stays legible', async () => {
  const word = (text: string, min?: number) => (
    <div style={{ width: '100px', font: '20px monospace' }}>
      <FitText min={min}>{text}</FitText>
    </div>
  )
  const size = () => Number.parseFloat(getComputedStyle(root.querySelector('span') ?? root).fontSize)
  render(word('owl'), root)
  // Read straight after `render`, without `settled`: the size must be right before anything else
  // runs.
  expect(size()).toBe(20)
  render(word('hippopotamus'), root)
  expect(size()).toBeLessThan(20)
  expect(root.querySelector('span')?.getBoundingClientRect().width).toBeLessThanOrEqual(100.5)
  // Sixty letters can't fit into 100 px even at 12 px, so the lower limit has to win over fitting.
  render(word('hippopotamus'.repeat(5), 12), root)
  expect(size()).toBe(12)
})

test('a word that had to shrink grows again when its own, narrower font arrives', async () => {
  render(
    <div style={{ display: 'grid', width: '100px', font: '20px/1 Late, monospace' }}>
      <FitText>hippopotamus</FitText>
    </div>,
    root,
  )
  const size = () => Number.parseFloat(getComputedStyle(root.querySelector('span') ?? root).fontSize)
  await settled()
  const before = size()
  // The name must be the one in the style above. Until now that name had no font, and the word was
  // measured in monospace.
  document.fonts.add(new FontFace('Late', `url(${nunito})`))
  await document.fonts.load('20px Late')
  await expect.poll(size).toBeGreaterThan(before)
})
