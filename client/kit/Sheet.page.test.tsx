import { render } from 'preact'
import { useState } from 'preact/hooks'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { Panel } from './Panel'
import { Sheet, type SheetProps } from './Sheet'

const settled = (ms = 60) => new Promise((done) => setTimeout(done, ms))
const PHONE = [390, 844] as const
const AT_REST = /none|matrix\(1, 0, 0, 1, 0, 0\)/

let root: HTMLElement
let show: (names: string[]) => void
let options: Partial<SheetProps>

/** Two sheets, the second inside the first, and a panel over both. */
function Screen() {
  const [open, setOpen] = useState<string[]>([])
  show = setOpen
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
  options = {}
  root = document.body.appendChild(document.createElement('div'))
  render(<Screen />, root)
})

afterEach(() => {
  render(null, root)
  root.remove()
})

const find = (selector: string) =>
  document.querySelector<HTMLElement>(selector) ?? expect.fail(`no ${selector}`)
const open = () => [...document.querySelectorAll('[role=dialog]')].map((dialog) => dialog.ariaLabel)
const pressEscape = () =>
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))

async function openAll(...names: string[]) {
  for (let count = 1; count <= names.length; count += 1) {
    show(names.slice(0, count))
    await settled()
  }
}

/** A finger that goes down by `distance` px in `ms`. */
async function drag(from: HTMLElement, distance: number, ms: number) {
  const touch = (dy: number) => [new Touch({ identifier: 1, target: from, clientX: 100, clientY: 100 + dy })]
  const fire = (type: string, dy: number) =>
    from.dispatchEvent(new TouchEvent(type, { touches: touch(dy), bubbles: true, cancelable: true }))
  fire('touchstart', 0)
  fire('touchmove', distance / 2)
  await settled(ms)
  fire('touchmove', distance)
  from.dispatchEvent(new TouchEvent('touchend', { touches: [], bubbles: true }))
}

test('focus goes into a sheet and comes back, and the page behind cannot be touched', async () => {
  find('#behind').focus()
  await openAll('low', 'high')
  expect(find('main').inert).toBe(true)
  expect(find('#field').inert).toBe(true)
  expect(find('[aria-label=high]').contains(document.activeElement)).toBe(true)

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
  show(['low'])
  await settled()
  expect(find('[aria-label=low]').contains(document.activeElement)).toBe(true)
  show([])
  await settled()
  expect(document.activeElement?.id).toBe('behind')
})

test('Escape closes only what is on top: the panel, then the upper sheet, then the lower one', async () => {
  await openAll('low', 'high', 'panel')
  pressEscape()
  await settled()
  expect(open()).toEqual(['low', 'high'])
  pressEscape()
  await settled(200)
  expect(open()).toEqual(['low'])
  pressEscape()
  await settled(200)
  expect(open()).toEqual(['low'])
  await settled(60)
  expect(open()).toEqual([])
})

test('a tap beside the panel closes a sheet, but not one with unsaved words', async () => {
  options = { dirty: true }
  await openAll('low')
  find('[role=dialog]').click()
  await drag(find('#field'), 300, 50)
  await settled(260)
  expect(open()).toEqual(['low'])

  options = {}
  show(['low', 'panel'])
  show(['low'])
  await settled()
  // Selecting text may end beside the panel.
  find('#field').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  find('[role=dialog]').click()
  await settled(260)
  expect(open()).toEqual(['low'])
  find('[role=dialog]').click()
  await settled(260)
  expect(open()).toEqual([])
})

test.each<[what: string, target: string, distance: number, ms: number, left: string[]]>([
  ['far', '#field', 80, 300, []],
  ['short and quick', '#field', 30, 20, []],
  ['short and slow', '#field', 79, 250, ['low']],
  ['on a slider', '#slider', 300, 50, ['low']],
  ['up', '#field', -200, 50, ['low']],
])('a drag %s: %s by %d px in %d ms', async (_, target, distance, ms, left) => {
  await openAll('low')
  await drag(find(target), distance, ms)
  await settled(320)
  expect(open()).toEqual(left)
  if (left.length > 0) expect(getComputedStyle(find('[role=dialog] > div')).transform).toMatch(AT_REST)
})

test('a sheet that is let go goes back to its place, also when a second finger touched it', async () => {
  await openAll('low')
  const field = find('#field')
  const touches = [100, 170].map((clientY, identifier) => new Touch({ identifier, target: field, clientY }))
  const fire = (type: string, fingers: Touch[]) =>
    field.dispatchEvent(new TouchEvent(type, { touches: fingers, bubbles: true, cancelable: true }))
  fire('touchstart', touches.slice(0, 1))
  fire('touchmove', touches.slice(1))
  await settled(200)
  fire('touchstart', touches)
  fire('touchend', touches.slice(1))
  fire('touchend', [])
  await settled(320)
  expect(open()).toEqual(['low'])
  expect(getComputedStyle(find('[role=dialog] > div')).transform).toMatch(AT_REST)
})

test('content scrolls before it pulls the sheet, and a card in a wide window is not pulled at all', async () => {
  await openAll('low')
  find('#long').scrollTop = 100
  await drag(find('#long'), 200, 20)
  await settled(300)
  expect(open()).toEqual(['low'])

  find('#long').scrollTop = 0
  await page.viewport(800, 700)
  await drag(find('#long'), 200, 20)
  await settled(300)
  expect(open()).toEqual(['low'])
})

test('the owner hears of a close once', async () => {
  const onClose = vi.fn()
  options = { onClose }
  await openAll('low')
  for (let press = 0; press < 3; press += 1) pressEscape()
  await settled(300)
  expect(onClose).toHaveBeenCalledTimes(1)
})
