/*
 * Runs the store of unsent drawings against a stubbed `fetch`, so that the order of saves,
 * deletions and sign-outs can be set by hand. A test signs somebody in with `setToken`, keeps a
 * drawing with `paint`, chooses what the service will say through `answer`, and then looks at
 * `asked` and at the copies that are left. Copies outlive a test, as only `asked`, `answer`, the
 * token and the stub are set anew; a test therefore has to leave nothing waiting that a later one
 * would count.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setToken } from '../../../core/session/token'
import { createLayer } from './layer'
import { cutPatch } from './pixels'
import {
  deleteForGood,
  findUnsent,
  forgetAllUnsent,
  isAnythingUnsent,
  keepUnsent,
  painter,
  sendAllUnsent,
  sendUnsent,
} from './unsent'

const tokenOf = (user: string) => `${btoa(`${user}:1`)}.signature`
const LINES =
  '<svg xmlns="http://www.w3.org/2000/svg" width="60" height="90"><path d="M30 0v90" stroke="#000"/></svg>'

/**
 * Holds a request from the moment it is made, also one that is refused or still hangs, so its
 * length counts tries and not successes.
 */
let asked: { method: string; id: string; token: string | null }[]
let answer: () => Promise<Response>

beforeEach(() => {
  asked = []
  answer = async () => new Response(null, { status: 204 })
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // Other requests succeed without being noted, so that `asked` can be compared as a whole.
    if (!url.includes('/stories/drawings/')) return new Response(null, { status: 204 })
    const id = url.split('/').at(-1) ?? ''
    asked.push({ method: init?.method ?? '', id, token: new Headers(init?.headers).get('Authorization') })
    return answer()
  })
})
afterEach(() => {
  setToken(null)
  vi.unstubAllGlobals()
})

/**
 * The owner is read from the token at the time of the call, so `setToken` has to come first. A
 * second call with the same id and another version stands for a further stroke.
 */
const paint = (id: string, version = '1') =>
  keepUnsent({
    id,
    owner: painter(),
    version,
    page: 'owl.little.portrait',
    title: 'Owl',
    paint: cutPatch(createLayer(60, 90), { x: 0, y: 0, w: 60, h: 90 }),
    lines: new Blob([LINES], { type: 'image/svg+xml' }),
  })
const find = (id: string) => findUnsent((drawing) => drawing.id === id)

test('what one family painted is neither shown to the next one nor sent for it', async () => {
  setToken(tokenOf('ann'))
  await paint('ours')
  // Bob's round meets Ann's copy but leaves it before any request, and the copy has to survive for
  // her next round.
  setToken(tokenOf('bob'))
  await sendAllUnsent()
  expect([asked, await find('ours')]).toEqual([[], undefined])

  setToken(tokenOf('ann'))
  await sendAllUnsent()
  expect(asked).toEqual([{ method: 'PUT', id: 'ours', token: `Bearer ${tokenOf('ann')}` }])
  expect(await find('ours')).toBeUndefined()
})

test('a change that comes while the drawing is sent waits for its own turn', async () => {
  setToken(tokenOf('ann'))
  await paint('lake')
  answer = async () => {
    // Version 2 is kept while version 1 is on its way. Forgetting version 1 after the 204 must not
    // take version 2 along.
    await paint('lake', '2')
    return new Response(null, { status: 204 })
  }
  await sendUnsent('lake')
  expect((await find('lake'))?.version).toBe('2')
})

test('a drawing that is deleted while it is saved stays deleted; without a network it stays', async () => {
  setToken(tokenOf('ann'))
  await paint('moon')
  // Both jobs share the turn of one id, so the deletion looks for a copy only when the save has
  // ended and its copy is gone.
  await Promise.all([sendUnsent('moon'), deleteForGood('moon')])
  expect(asked.map(({ method }) => method)).toEqual(['PUT', 'DELETE'])

  await paint('moon')
  // The wish to delete has replaced the copy by the time the 422 comes; the failure has to put the
  // earlier copy back.
  answer = async () => Response.json({ error: 'No' }, { status: 422 })
  await expect(deleteForGood('moon')).rejects.toThrow()
  expect(await find('moon')).toBeDefined()

  // The old function is held here because `answer` is assigned anew; calling `answer` inside the
  // new one would call itself without end.
  const refuse = answer
  answer = async () => {
    setToken(null)
    await forgetAllUnsent()
    return refuse()
  }
  await expect(deleteForGood('moon')).rejects.toThrow()
  // Ann has to be back before the search: `findUnsent` hides her drawings from others, and would
  // answer nothing even if a copy were left.
  setToken(tokenOf('ann'))
  expect(await find('moon')).toBeUndefined()
})

test('a drawing that the service will never take stays here and is sent once, until it changes', async () => {
  setToken(tokenOf('ann'))
  await paint('huge')
  answer = async () => new Response('Too large', { status: 413 })
  // The first round gets the 413 and marks the copy as refused, so the other two pass it over:
  // three rounds, one request.
  for (let start = 0; start < 3; start++) await sendAllUnsent()
  expect(asked.filter(({ id }) => id === 'huge')).toHaveLength(1)
  expect(await isAnythingUnsent()).toBe(false)
  expect(await find('huge')).toBeDefined()

  await paint('huge', '2')
  answer = async () => new Response(null, { status: 204 })
  // True says that something was waiting, not that it arrived; the next line checks that.
  expect(await sendAllUnsent()).toBe(true)
  expect(await find('huge')).toBeUndefined()
})

test('a drawing that is gone already counts as deleted, however long another one is being saved', async () => {
  setToken(tokenOf('ann'))
  await paint('lake')
  let answerSave: (answer: Response) => void = () => {}
  answer = () => new Promise((resolve) => (answerSave = resolve))
  const saving = sendUnsent('lake')
  // The save has to take the hanging answer before `answer` is replaced, or it would get the 404
  // meant for the deletion.
  await expect.poll(() => asked).toHaveLength(1)
  answer = async () => Response.json({ error: 'No such drawing' }, { status: 404 })
  await deleteForGood('moon')
  answerSave(new Response(null, { status: 204 }))
  await saving
  expect(await isAnythingUnsent()).toBe(false)
})
