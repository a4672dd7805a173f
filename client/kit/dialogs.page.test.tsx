/*
 * Checks in a real browser what happens around an open dialog, and how a chat scrolls. The dialog
 * tests draw a page, let the effects settle, then read which elements are inert or where the focus
 * is. They change the page by rendering into the same `root` again, so that elements which stay
 * keep their identity, their marks and their focus.
 */
import { render } from 'preact'
import { useRef } from 'preact/hooks'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { settled } from '../../tests/settled'
import { useInertBehind } from './inert'
import { useStickToBottom } from './stick'

let root: HTMLElement

beforeEach(() => {
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  render(null, root)
  root.remove()
})

function Dialog({ name }: { name: string }) {
  const element = useRef<HTMLDivElement>(null)
  useInertBehind(element)
  return <div ref={element} id={name} role="dialog" aria-modal="true" />
}

/**
 * The ids of what is marked inert itself, in document order; what is merely inside an inert part
 * isn't listed.
 */
const inert = () =>
  [...root.querySelectorAll<HTMLElement>('[id]')].filter((item) => item.inert).map(({ id }) => id)

test('news stay readable behind a dialog, and its marks go with it', async () => {
  const Page = ({ isOpen }: { isOpen: boolean }) => (
    <>
      <main id="page" />
      <p id="news" role="status" />
      <aside id="closed" inert />
      {isOpen && <Dialog name="dialog" />}
      <div id="later" role="dialog" aria-modal="true" />
    </>
  )
  render(<Page isOpen />, root)
  await settled()
  // The status line and the dialog further down stay usable. `closed` was inert before, and must
  // still be so once the dialog has gone and taken only its own marks away.
  expect(inert()).toEqual(['page', 'closed'])
  render(<Page isOpen={false} />, root)
  expect(inert()).toEqual(['closed'])
})

test('a dialog opened in a part that is closed off waits with its marks', async () => {
  const Page = ({ isClosed }: { isClosed: boolean }) => (
    <>
      <main id="page" />
      <section id="part" inert={isClosed}>
        <Dialog name="dialog" />
      </section>
    </>
  )
  render(<Page isClosed />, root)
  await settled()
  // A dialog in an inert part can't be used itself. Were the page marked as well, nothing would be
  // left to press.
  expect(inert()).toEqual(['part'])
  render(<Page isClosed={false} />, root)
  await settled()
  expect(inert()).toEqual(['page'])
})

test('the focus goes back to what opened a dialog, or to its neighbour', async () => {
  const Page = ({ names, isOpen }: { names: string; isOpen?: boolean }) => (
    <>
      {[...names].map((name) => (
        <button key={name} type="button" id={name}>
          {name}
        </button>
      ))}
      {isOpen && <Dialog name="dialog" />}
    </>
  )
  // `left` names the buttons that remain in the very render that removes the dialog, so its opener
  // can vanish at the same moment.
  const openAndClose = async (left: string) => {
    render(<Page names="abc" isOpen />, root)
    await settled()
    render(<Page names={left} />, root)
    await settled()
    return document.activeElement?.id
  }
  const button = (id: string) => document.getElementById(id)
  render(<Page names="abc" />, root)
  button('b')?.focus()
  expect(await openAndClose('abc')).toBe('b')
  // The opener b was the second child. With it gone, c stands at that index and inherits the
  // focus.
  expect(await openAndClose('ac')).toBe('c')

  // As on an iPhone, which gives no focus to what is pressed.
  render(<Page names="abc" />, root)
  // The step before left the focus on c. It has to go, else c would count as the opener; `click()`
  // moves no focus, so only the press tells of b.
  button('c')?.blur()
  button('b')?.click()
  expect(await openAndClose('abc')).toBe('b')
})

test('a chat stays at its last line, unless somebody reads further up', async () => {
  function Chat({ lines, height }: { lines: number; height: number }) {
    const scroller = useRef<HTMLDivElement>(null)
    useStickToBottom(scroller)
    return (
      <div ref={scroller} style={{ height: `${height}px`, overflow: 'auto' }}>
        {Array.from({ length: lines }, (_, line) => (
          <div key={String(line)} style={{ height: '50px' }} />
        ))}
      </div>
    )
  }
  const toEnd = () => {
    const { scrollHeight = 0, scrollTop = 0, clientHeight = 0 } = root.firstElementChild ?? {}
    return scrollHeight - scrollTop - clientHeight
  }
  render(<Chat lines={10} height={200} />, root)
  await settled()
  expect(toEnd()).toBe(0)
  // The content grows by 100 px while the box loses 100, so staying at the end takes a scroll of
  // 200.
  render(<Chat lines={12} height={100} />, root)
  // What is told late of an earlier step down is no wish to read further up.
  root.firstElementChild?.dispatchEvent(new Event('scroll'))
  await settled()
  expect(toEnd()).toBe(0)

  root.firstElementChild?.scrollBy(0, -40)
  // Lets the browser report the scroll before new lines come, so that it counts as reading further
  // up.
  await settled()
  render(<Chat lines={13} height={60} />, root)
  await settled()
  // The 40 scrolled up, 50 for the new line and 40 that the box lost: the place being read hasn't
  // moved.
  expect(toEnd()).toBe(40 + 50 + 40)
})
