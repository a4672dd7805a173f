/*
 * Mounts sheets and a panel in a real browser page and checks focus, inertness, Escape, taps,
 * drags and how often the owner is told. A test opens and closes layers by giving `show` the whole
 * list of names, and `options` adds props to the low sheet at the next render. The timeouts are
 * fake, so a closing animation ends only when a test lets time pass.
 */
import { render } from 'preact'
import { useState } from 'preact/hooks'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { pass, settled } from '../../tests/settled'
import { useEscape } from './escape'
import { Panel } from './Panel'
import { Sheet, type SheetProps } from './Sheet'

const PHONE = [390, 844] as const
/** Longer than any sheet takes to leave. */
const LEAVE_MS = 300
/**
 * Either no transform or the identity matrix, which a sheet may end on after it sprang back.
 */
const AT_REST = /none|matrix\(1, 0, 0, 1, 0, 0\)/

let root: HTMLElement
let show: (names: string[]) => void
let options: Partial<SheetProps>

/** Something in a sheet that has a way back of its own. */
function Part({ onClose }: { onClose: () => void }) {
  useEscape(onClose)
  return <section role="dialog" aria-label="part" />
}

/** Two sheets, the second inside the first, and a panel over both. */
function Screen() {
  const [open, setOpen] = useState<string[]>([])
  // Hands the setter out, so that tests can change what is open from outside the tree.
  show = setOpen
  // Filters the newest list, so that two closes in one turn don't bring each other's layer back.
  const close = (name: string) => () => setOpen((now) => now.filter((other) => other !== name))
  return (
    <>
      <main>
        <button type="button" id="behind">
          behind
        </button>
      </main>
      {open.includes('low') && (
        <Sheet title="low" onClose={close('low')} {...options}>
          <input id="field" />
          <div id="long" style={{ height: '300px', overflow: 'auto' }}>
            <div style={{ height: '900px' }} />
          </div>
          <input id="slider" data-noswipe />
          {open.includes('part') && <Part onClose={close('part')} />}
          {open.includes('high') && <Sheet title="high" onClose={close('high')} />}
        </Sheet>
      )}
      {open.includes('other') && (
        <Sheet title="other" onClose={close('other')}>
          <button type="button" id="row">
            row
          </button>
        </Sheet>
      )}
      {open.includes('panel') && (
        <Panel label="panel" onClose={close('panel')}>
          <button type="button">21</button>
        </Panel>
      )}
    </>
  )
}

beforeEach(async () => {
  await page.viewport(...PHONE)
  // Animation frames and observers stay real; only the timeouts wait for the test.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Must be emptied before the render below, which already reads it.
  options = {}
  root = document.body.appendChild(document.createElement('div'))
  render(<Screen />, root)
})

afterEach(() => {
  // Unmounting comes first: it takes the sheets off their shared stack and clears their timers
  // while the fake clock is still in place.
  render(null, root)
  root.remove()
  vi.useRealTimers()
})

const find = (selector: string) =>
  document.querySelector<HTMLElement>(selector) ?? expect.fail(`no ${selector}`)
/**
 * Lists sheets, parts and panels alike, in document order, so a sheet stands before what is inside
 * it.
 */
const open = () => [...document.querySelectorAll('[role=dialog]')].map((dialog) => dialog.ariaLabel)
const pressEscape = () =>
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))

async function openAll(...names: string[]) {
  // Opens one layer more in each round: `low`, then `low` and `high`. Each is settled before the
  // next one covers it.
  for (let count = 1; count <= names.length; count += 1) {
    show(names.slice(0, count))
    await settled()
  }
}

/** Fingers at these places (px from the top), `ms` after the first touch. */
function touch(target: HTMLElement, type: string, places: number[], ms: number) {
  const touches = places.map((clientY, identifier) => new Touch({ identifier, target, clientY }))
  const event = new TouchEvent(type, { touches, bubbles: true, cancelable: true })
  // An event's own time can't be assigned, so a property on the object hides it. That lets a test
  // state the speed of a drag.
  target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: 1 + ms }))
}

/** A finger that goes down by `distance` px in `ms`. */
function drag(from: HTMLElement, distance: number, ms: number) {
  touch(from, 'touchstart', [300], 0)
  // Half the way is covered at once and the rest by `ms`: 80 px goes from 300 to 340, then to 380.
  touch(from, 'touchmove', [300 + distance / 2], 0)
  touch(from, 'touchmove', [300 + distance], ms)
  // The list names the fingers still down, so it is empty once the last one lifts.
  touch(from, 'touchend', [], ms)
}

/** The sheet stands where it belongs, once what moves it has ended. */
const isAtRest = () =>
  expect.poll(() => getComputedStyle(find('[role=dialog] > div')).transform).toMatch(AT_REST)

test('focus goes into a sheet and comes back, and the page behind cannot be touched', async () => {
  find('#behind').focus()
  await openAll('low', 'high')
  expect(find('main').inert).toBe(true)
  // The upper sheet is rendered inside the lower one, whose other content must be shut off too.
  expect(find('#field').inert).toBe(true)
  expect(find('[aria-label=high]').contains(document.activeElement)).toBe(true)

  // The owner takes the sheet away itself here, so no closing animation runs.
  show(['low'])
  await settled()
  expect([find('main').inert, find('#field').inert]).toEqual([true, false])

  show([])
  await settled()
  expect(find('main').inert).toBe(false)
  expect(document.activeElement?.id).toBe('behind')
})

test('the focus finds its way back past a sheet that took another’s place, and past all that close at once', async () => {
  find('#behind').focus()
  await openAll('low')
  show(['other'])
  await settled()
  find('#row').focus()
  show(['other', 'panel'])
  await settled()
  // The row and the panel that held the focus both vanish in this render, so neither can be what
  // the focus returns to. It has to go into the new sheet, and later still find the button from
  // before the first one.
  show(['low'])
  await settled()
  expect(find('[aria-label=low]').contains(document.activeElement)).toBe(true)
  show([])
  await settled()
  expect(document.activeElement?.id).toBe('behind')
})

test('Escape closes only what is on top, a part of a sheet before the sheet itself', async () => {
  await openAll('low', 'part', 'high', 'panel')
  pressEscape()
  await settled()
  // The panel has no closing animation and is gone without any time passing.
  expect(open()).toEqual(['low', 'part', 'high'])
  pressEscape()
  // A sheet above another slides aside in 160 ms, so 200 is enough.
  await pass(200)
  expect(open()).toEqual(['low', 'part'])
  pressEscape()
  await settled()
  expect(open()).toEqual(['low'])
  pressEscape()
  // The lowest sheet slides down in 220 ms: it is still there after 200 and gone after 260.
  await pass(200)
  expect(open()).toEqual(['low'])
  await pass(60)
  expect(open()).toEqual([])
})

test('a tap beside the panel closes a sheet, but not one with unsaved words', async () => {
  options = { dirty: true }
  await openAll('low')
  // The dialog element is the scrim around the panel, so this click lands beside the sheet's
  // content.
  find('[role=dialog]').click()
  // Far and quick enough to close a sheet that has nothing unsaved.
  drag(find('#field'), 300, 50)
  await pass(LEAVE_MS)
  expect(open()).toEqual(['low'])

  options = {}
  // Changing `options` renders nothing by itself; a new list makes `Screen` pass the emptied props
  // on.
  show(['low', 'panel'])
  show(['low'])
  await settled()
  // Selecting text may end beside the panel.
  find('#field').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  // This click is ignored because the press began inside, and it also clears that memory. The next
  // click has no press before it and closes the sheet.
  find('[role=dialog]').click()
  await pass(LEAVE_MS)
  expect(open()).toEqual(['low'])
  find('[role=dialog]').click()
  await pass(LEAVE_MS)
  expect(open()).toEqual([])
})

// The rows stand on both sides of the limits: 80 px closes even at leisure, 79 px in 250 ms does
// not, and 30 px is enough when it takes 20 ms. The slider row shows that `data-noswipe` outweighs
// any distance.
test.each<[what: string, target: string, distance: number, ms: number, left: string[]]>([
  ['far', '#field', 80, 300, []],
  ['short and quick', '#field', 30, 20, []],
  ['short and slow', '#field', 79, 250, ['low']],
  ['on a slider', '#slider', 300, 50, ['low']],
  ['up', '#field', -200, 50, ['low']],
])('a drag %s: %s by %d px in %d ms', async (_, target, distance, ms, left) => {
  await openAll('low')
  drag(find(target), distance, ms)
  await pass(LEAVE_MS)
  expect(open()).toEqual(left)
  // A closed sheet has no panel left to measure.
  if (left.length > 0) await isAtRest()
})

test('a sheet that is let go goes back to its place, also when a second finger touched it', async () => {
  await openAll('low')
  const field = find('#field')
  touch(field, 'touchstart', [100], 0)
  touch(field, 'touchmove', [170], 0)
  // The sheet is already pulled 70 px down. The lists then name two fingers, one and none, and the
  // sheet must not stay hanging where the second finger found it.
  touch(field, 'touchstart', [100, 170], 200)
  touch(field, 'touchend', [100], 200)
  touch(field, 'touchend', [], 200)
  await pass(LEAVE_MS)
  expect(open()).toEqual(['low'])
  await isAtRest()
})

test('content scrolls before it pulls the sheet, and a card in a wide window is not pulled at all', async () => {
  await openAll('low')
  // The box is 300 px high with 900 px of content, so a downward drag still has something to
  // scroll back.
  find('#long').scrollTop = 100
  drag(find('#long'), 200, 20)
  await pass(LEAVE_MS)
  expect(open()).toEqual(['low'])

  find('#long').scrollTop = 0
  // The content is at its top again, so only the width of the window can hold the sheet now.
  await page.viewport(800, 700)
  drag(find('#long'), 200, 20)
  await pass(LEAVE_MS)
  expect(open()).toEqual(['low'])
})

test('the owner hears of a close once', async () => {
  const onClose = vi.fn()
  // Replaces the closer that would remove the sheet. It stays mounted, so a second call would be
  // counted.
  options = { onClose }
  await openAll('low')
  // All three presses come before the closing timer has run; only the first may start one.
  for (let press = 0; press < 3; press += 1) pressEscape()
  await pass(LEAVE_MS)
  expect(onClose).toHaveBeenCalledTimes(1)
})
