/*
 * Runs the order form in a real browser page and checks it through what a user sees and what is
 * sent. One test types an idea, the other holds back a reply to prove that the order waits for it.
 * Both mount into the same element, which is emptied after each test.
 */
import { render } from 'preact'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '../look/tokens.css'
import { setToken } from '../../../core/session/token'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import Order from './Order'
import type { OrderStart } from './props'

const root = document.body.appendChild(document.createElement('div'))
// The tests find buttons and fields by their translated names, so the texts must be loaded before
// the first of them.
beforeAll(loadCurrentCatalogue)
// Unmounting runs the cleanups of the form's effects, so that its timers don't reach into the next
// test.
afterEach(() => {
  render(null, root)
  vi.unstubAllGlobals()
})

const ignore = () => {}
const open = (start: OrderStart = {}) =>
  render(
    <Order
      {...start}
      people={[]}
      own={[]}
      age={4}
      tales={{ loved: [], recent: [], rest: [] }}
      onClose={ignore}
      onCard={ignore}
      onPeople={ignore}
      onMade={ignore}
      onDone={ignore}
    />,
    root,
  )

it('keeps an idea that begins like an everyday worry', async () => {
  open()
  await page.getByRole('button', { name: translate('st.about.own') }).click()
  const field = page.getByRole('textbox', { name: translate('st.about.own') })
  const idea = `${translate('st.case.sibling')} and a hedgehog`
  await userEvent.type(field, idea)
  await expect.element(field).toHaveValue(idea)
})

it('waits for the heroes of the tale that it continues', async () => {
  // Does nothing until the heroes are asked for; the stub then puts the `resolve` of that request
  // here.
  let sendHeroes = ignore
  const orders: unknown[] = []
  vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit = {}) => {
    const { pathname } = new URL(url, location.href)
    if (pathname.endsWith('/stories/heroes')) {
      await new Promise<void>((resolve) => {
        sendHeroes = resolve
      })
      return Response.json({ owl: [{ id: 'o', name: 'The owl' }] })
    }
    if (pathname.endsWith('/heroes/o')) return Response.json({ id: 'our-owl', kind: 'hero', name: 'The owl' })
    if (method !== 'POST') return Response.json([])
    orders.push(JSON.parse(String(body)))
    // Never answered, so the order stays under way to the end of the test.
    return new Promise(() => {})
  })
  setToken('token')
  open({ prev: 'owl', prevTale: { id: 'owl', title: 'The owl', n: 2 } })
  await page.getByRole('button', { name: translate('st.order.go') }).click()
  // Seen while the heroes are still held back: the press is answered at once, not after the reply.
  await expect.element(page.getByRole('status')).toBeVisible()
  sendHeroes()
  // The tale's hero `o` must arrive as `our-owl`, the id that the second request gave. Matching
  // the list also demands exactly one order.
  await expect.poll(() => orders).toMatchObject([{ prev: 'owl', heroes: ['our-owl'] }])
})
