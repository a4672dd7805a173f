/*
 * Runs the thread in a real page, as it depends on measured heights, scrolling and pointer events.
 * The first test follows the list from its end to older messages and on to a quoted one. The
 * second uses fake timers to find the limits of a long press.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FeedbackMessage } from '../../../../shared/chat/records'
import { settled } from '../../../../tests/settled'
import { Thread } from './Thread'

let root: HTMLElement
beforeEach(() => {
  root = document.body.appendChild(document.createElement('div'))
  // The fixed height makes the list scroll; without it everything would fit and nothing would be
  // left to draw later.
  root.style.cssText = 'display: flex; flex-direction: column; height: 500px; width: 360px'
})
afterEach(() => {
  vi.useRealTimers()
  render(null, root)
  root.remove()
})

const nothing = () => {}

function show(thread: FeedbackMessage[], onReact: (message: FeedbackMessage) => void = nothing) {
  render(
    <Thread
      thread={thread}
      onReply={nothing}
      onReact={onReact}
      onChoice={nothing}
      onFile={nothing}
      onReturned={nothing}
    />,
    root,
  )
  const list = root.firstElementChild
  if (!list) throw new Error('There is no list.')
  return list
}

/**
 * Even ids come from the developers and odd ones from the family. The id also counts the minutes,
 * so the messages are in order of time.
 */
const written = (id: number, more: Partial<FeedbackMessage> = {}): FeedbackMessage => ({
  id: String(id),
  fromDev: id % 2 === 0,
  text: `Message ${id}. `.repeat(12),
  at: new Date(2027, 0, 1, 0, id).toISOString(),
  ...more,
})
const bubble = (id: number) => root.querySelector(`[data-message="${id}"]`)
/**
 * Not a number when the message isn't drawn, so that a comparison fails instead of passing by
 * chance.
 */
const belowTop = (id: number) =>
  (bubble(id)?.getBoundingClientRect().top ?? Number.NaN) - root.getBoundingClientRect().top

test('a long thread shows its end, and older messages as they are looked for', async () => {
  const thread = Array.from({ length: 200 }, (_, id) => written(id))
  const list = show([...thread, written(200, { replyTo: '20' })])
  await settled()
  expect(Math.round(list.scrollHeight - list.scrollTop - list.clientHeight)).toBe(0)
  // Of 201 messages the last twelve are drawn at first, 189 to 200.
  expect(bubble(150)).toBe(null)

  list.scrollTop = 100
  // Message 190 is among the first twelve, so it can be measured before and after older ones come
  // in above it.
  const before = belowTop(190)
  await expect.poll(() => bubble(180)).not.toBe(null)
  expect(Math.abs(belowTop(190) - before)).toBeLessThan(2)

  list.scrollTop = list.scrollHeight
  bubble(200)?.querySelector('button')?.click()
  // The quoted message comes to rest 16 pixels below the top, the gap that Thread leaves above it.
  await expect.poll(() => Math.round(belowTop(20)), { timeout: 10_000 }).toBe(16)
})

test('the developers’ messages are held for a reaction, and scrolled past without one', () => {
  vi.useFakeTimers()
  const asked: string[] = []
  show([written(0), written(1)], ({ id }) => asked.push(id))
  const touch = (id: number, type: string, clientX = 50) =>
    bubble(id)?.dispatchEvent(new PointerEvent(type, { bubbles: true, button: 0, clientX, clientY: 50 }))
  const hold = (id: number, ms: number, drift = 0) => {
    touch(id, 'pointerdown')
    touch(id, 'pointermove', 50 + drift)
    vi.advanceTimersByTime(ms)
    touch(id, 'pointerup')
  }
  // Each of these misses one condition: too short, drifted 11 pixels, or a message of the family's
  // own.
  hold(0, 300)
  hold(0, 400, 11)
  hold(1, 400)
  expect(asked).toEqual([])

  hold(0, 400, 9)
  expect(asked).toEqual(['0'])
  const clicked = vi.fn()
  root.addEventListener('click', clicked)
  const click = () => bubble(0)?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  // The click that ends a hold is swallowed, and only that one: the next gets through.
  click()
  expect(clicked).not.toHaveBeenCalled()
  click()
  expect(clicked).toHaveBeenCalledOnce()
})
