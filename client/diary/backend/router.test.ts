/*
 * Checks how a request finds its route and child, which answer each failure gets, and that a write
 * is kept whole or dropped. The `trial` routes are registered once for the module, and `ask` sends
 * requests to them through `dispatchLocal` on a diary in memory. Routes and the write counter are
 * shared by all tests here, so the counter is compared with its earlier value, not with a fixed
 * number. The last test leaves the router aside and calls `pageRows` directly.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import * as z from 'zod/mini'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../core/text/catalogue'
import { resolveBaby } from './baby'
import { pageRows } from './lists'
import { dispatchLocal, jsonResponse, Refusal, registerHandler, writeCount } from './router'

const home = {
  meta: { user: { id: 'ann' }, space: { id: 'home' }, babies: [{ id: 'mira' }, { id: 'otto' }] },
}

// Echoes what the router worked out, so that a test can see the chosen child and the pieces of the
// path.
registerHandler('GET', 'trial/:id', async (request) => {
  const { baby } = await resolveBaby(request)
  return jsonResponse({ baby: baby.id, parts: request.parts })
})
// It changes the diary before it looks at the body. A refusal or a failed parse therefore comes
// when there is already something to undo.
registerHandler('POST', 'trial', async ({ body, diary }) => {
  diary.put('notes', { id: 'first' })
  diary.remove('todos', 'old')
  diary.setMeta('changed', true)
  const seen = [await diary.get('notes', 'first'), await diary.all('todos'), await diary.meta('changed')]
  // The message is a text key, so a missing `refuse` is answered with that very code. A null body
  // fails at the object itself, whose message is no key, and becomes `err.invalid`.
  const { refuse } = z.parse(z.object({ refuse: z.boolean('err.future') }), body)
  if (refuse) throw new Refusal(409, 'err.sleeping', { open: { id: 's' } })
  return jsonResponse(seen, 201)
})
registerHandler('PUT', 'trial', () => {
  throw new Error('The disk is gone')
})

/**
 * The default diary is built anew for each call, so calls without one share no rows.
 */
const ask = async (
  diary = memoryDiary(home),
  url = 'trial',
  init: { method?: string; body?: string } = {},
) => {
  const answer = await dispatchLocal(url, init, diary)
  // An answer that is an array is spread by index, which is why a test below looks for the keys 0,
  // 1 and 2.
  return { status: answer.status, ...(await answer.json()) }
}

beforeAll(() => loadCatalogue('ru'))

it('finds the route and the child of a request', async () => {
  for (const url of [
    '/api/trial/1?baby=otto',
    'https://stories.example/api/trial/1/?baby=otto',
    'trial/1?baby=otto',
  ]) {
    expect(await ask(undefined, url)).toEqual({ status: 200, baby: 'otto', parts: ['trial', '1'] })
  }
  // No child by that id, no children at all, and no user give three different codes. The last two
  // find no route: `trial/:id` needs two pieces, and HEAD is registered nowhere.
  const refused = [
    [await ask(undefined, 'trial/1?baby=lea'), 404, 'err.babyMissing'],
    [await ask(memoryDiary({ meta: { ...home.meta, babies: [] } }), 'trial/1'), 409, 'err.babyNeeded'],
    [await ask(memoryDiary(), 'trial/1'), 401, 'err.auth'],
    [await ask(undefined, 'trial'), 500, 'err.server'],
    [await ask(undefined, 'trial', { method: 'HEAD' }), 500, 'err.server'],
  ] as const
  for (const [answer, status, code] of refused) expect(answer).toMatchObject({ status, code })
  expect(() => registerHandler('PUT', 'trial', () => jsonResponse({}))).toThrow(
    'Ручка уже зарегистрирована: PUT trial',
  )
})

it('keeps a write whole, or nothing of it', async () => {
  const diary = memoryDiary({ ...home, todos: [{ id: 'old' }] })
  const kept = async () => [await diary.all('notes'), await diary.all('todos'), await diary.meta('changed')]
  const write = (body: unknown) => ask(diary, 'trial', { method: 'POST', body: JSON.stringify(body) })

  expect(await write({ refuse: true })).toMatchObject({
    status: 409,
    code: 'err.sleeping',
    open: { id: 's' },
  })
  expect(await write({})).toMatchObject({ status: 400, code: 'err.future' })
  expect(await write(null)).toMatchObject({ status: 400, code: 'err.invalid' })
  expect(await kept()).toEqual([[], [{ id: 'old' }], null])

  expect(await write({ refuse: false })).toMatchObject({ status: 201, 0: { id: 'first' }, 1: [], 2: true })
  expect(await kept()).toEqual([[{ id: 'first' }], [], true])
})

it('counts writes, and goes on after one that failed', async () => {
  // The PUT below throws an ordinary error, which the router logs before it answers 500.
  vi.spyOn(console, 'error').mockReturnValue()
  const before = writeCount()
  // The body is parsed before the write is counted, so broken JSON rejects the call and leaves the
  // counter alone.
  await expect(dispatchLocal('trial', { method: 'POST', body: '{"refuse"' })).rejects.toThrow(SyntaxError)
  expect(writeCount()).toBe(before)
  const both = [
    ask(undefined, 'trial', { method: 'PUT' }),
    ask(undefined, 'trial', { method: 'POST', body: '{"refuse":false}' }),
  ]
  // Neither request was awaited, yet both are counted, since `dispatchLocal` gets that far without
  // a pause. Each counts once more when it ends, also after a failure, which makes four.
  expect(writeCount()).toBe(before + 2)
  expect((await Promise.all(both)).map(({ status }) => status)).toEqual([500, 201])
  expect(writeCount()).toBe(before + 4)
})

it('lists rows page by page, whatever zone their times are told in', () => {
  // `c` and `b` are the same moment, 22:00 UTC, told in two zones. The tie goes to the greater id,
  // and `d`, whose time can't be read, comes last.
  const rows = [
    { id: 'a', at: '2026-03-08T23:30:00Z' },
    { id: 'c', at: '2026-03-09T01:00:00+03:00' },
    { id: 'b', at: '2026-03-08T22:00:00Z' },
    { id: 'd', at: 'soon' },
  ]
  const page = (query: string) => pageRows(rows, new URLSearchParams(query)).map(({ id }) => id)
  expect(page('')).toEqual(['a', 'c', 'b', 'd'])
  expect(page('limit=-5')).toEqual(['a'])
  // With the id of the last row seen, a page can begin in the middle of a tie: `c` is passed and
  // `b` still comes. Without `beforeId`, the next line gets all four rows.
  expect(page('before=2026-03-08T22:00:00Z&beforeId=c')).toEqual(['b', 'd'])
  expect(page('before=2026-03-08T22:00:00Z')).toHaveLength(4)
  expect(page('from=2026-03-08T22:00:00Z&limit=2')).toEqual(['a', 'c'])

  const many = Array.from({ length: 1_100 }, (_, index) => ({
    id: String(index),
    at: '2026-03-08T22:00:00Z',
  }))
  // No limit and 0 both give 50, 500 is cut to 200, and 2.7 is rounded down to 2. With `from`, as
  // many as 1000 may come.
  const sizes = ['', 'limit=0', 'limit=500', 'limit=2.7', 'from=2026-03-01T00:00:00Z&limit=5000']
  expect(sizes.map((query) => pageRows(many, new URLSearchParams(query)).length)).toEqual([
    50, 50, 200, 2, 1000,
  ])
})
