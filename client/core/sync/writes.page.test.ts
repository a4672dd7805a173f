import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { DAY_MS, HOUR_MS } from '../platform/spans'
import { setFaultHook } from '../reports/faults'
import { connectLocalSide, localSide } from '../request/localSide'
import { setToken } from '../session/token'
import {
  clearOutbox,
  drainSettled,
  dropQueueOnLogout,
  hasPending,
  type OutboxItem,
  readQueue,
  readShelf,
} from './outbox'
import { overlayQueuedPatches } from './overlay'
import { notePlansRead } from './plansRead'
import { changeQueue } from './queue'
import { apiWrite, flushOutbox, replayWrite } from './writes'

type Answer = { status: number; code?: string; [field: string]: unknown }
/** What something on the way to the service answers in its place. */
const pageOf = (status: number): Answer => ({ status, isPage: true })

/** What was sent, as `METHOD /path {body}`, and what the service answers next. */
let sent: string[] = []
let answers: Answer[] = []
let isOnline = true
let faults: string[] = []

beforeEach(() => {
  sent = []
  answers = []
  isOnline = true
  faults = []
  setFaultHook((source, { message }) => faults.push(`${source}: ${message}`))
  vi.stubGlobal('fetch', async (input: string, init: RequestInit = {}) => {
    const path = new URL(input, location.href).pathname.replace('/api', '')
    if (path === '/fault') return new Response()
    sent.push([init.method, path, init.body].filter(Boolean).join(' '))
    if (!isOnline) throw new TypeError('Failed to fetch')
    const { status, isPage, ...body } = answers.shift() ?? { status: 200 }
    if (isPage) return new Response('<h1>Not found</h1>', { status })
    return Response.json(body, { status })
  })
  setToken('family.1')
})

afterEach(async () => {
  await drainSettled()
  clearOutbox()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

async function backOnline() {
  await drainSettled()
  isOnline = true
  sent = []
  await flushOutbox()
}

const say = (id: string, text = 'Hello') =>
  apiWrite('/feedback', { body: { id, text }, key: `feedback:${id}`, chat: true })
const add = (path: string, id: string, fields = {}) => apiWrite(path, { body: { id, ...fields } })
const edit = (path: string, body: Record<string, unknown>) => apiWrite(path, { method: 'PATCH', body })
const after = (hours: number) =>
  vi.spyOn(Date, 'now').mockReturnValue(performance.timeOrigin + performance.now() + hours * HOUR_MS)

describe('a message to the makers', () => {
  test('waits on the device while there is no connection, and goes out once', async () => {
    isOnline = false
    await say('a')
    expect(hasPending()).toBe(true)
    await backOnline()
    await flushOutbox()
    expect(sent).toEqual(['POST /feedback {"id":"a","text":"Hello"}'])
    expect(hasPending()).toBe(false)
  })

  test('stays in the queue when a page comes in place of an answer', async () => {
    answers = [pageOf(404)]
    await say('a')
    await backOnline()
    expect(sent).toEqual(['POST /feedback {"id":"a","text":"Hello"}'])
  })

  test('comes back to the writer when it is refused', async () => {
    answers = [{ status: 400, message: 'Too short' }]
    await expect(say('b')).rejects.toThrow('Too short')
    expect(hasPending()).toBe(false)
  })

  test('stays away once it was refused, also when it was said twice', async () => {
    answers = [{ status: 400 }, { status: 400 }]
    const refusals: unknown[] = []
    const react = (emoji: string) =>
      apiWrite('/messages/m/reaction', { body: { emoji }, key: 'reaction:m', chat: true }).catch((error) =>
        refusals.push(error),
      )
    let second: Promise<unknown> | undefined
    const send = fetch
    vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => {
      second ??= react('2')
      return send(...request)
    })
    await react('1')
    await second
    expect([refusals.length, readQueue()]).toEqual([2, []])
  })

  test('is replaced by what was said last, also while the first version is on its way', async () => {
    const react = (emoji: string) =>
      apiWrite('/messages/m/reaction', { body: { emoji }, key: 'reaction:m', chat: true })
    await Promise.all([react('1'), react('2'), react('3')])
    expect(sent.at(-1)).toContain('"3"')
    expect(hasPending()).toBe(false)
  })
})

describe('what waits', () => {
  test('joins edits of one thing, but never an edit that opens an entry again', async () => {
    isOnline = false
    await edit('/sleeps/s', { note: 'calm' })
    await edit('/sleeps/s', { endedAt: '2026-03-09T07:00:00Z' })
    await edit('/sleeps/s', { wake: true, endedAt: null })
    await edit('/sleeps/s', { note: 'woke' })
    await drainSettled()
    expect(readQueue().map(({ body }) => body)).toEqual([
      { note: 'calm', endedAt: '2026-03-09T07:00:00Z' },
      { wake: true, endedAt: null },
      { note: 'woke' },
    ])
  })

  test('tells of a to-do that was ticked off before anything about the next one, which came of it', async () => {
    isOnline = false
    await edit('/todos/bath', { done: true })
    await edit('/todos/next', { done: true })
    await edit('/todos/bath', { done: false })
    await backOnline()
    expect(sent).toEqual([
      'PATCH /todos/bath {"done":true}',
      'PATCH /todos/next {"done":true}',
      'PATCH /todos/bath {"done":false}',
    ])
  })

  test('forgets an entry that was made and deleted before anyone heard of it', async () => {
    isOnline = false
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    await add('/sleeps', 'short')
    await edit('/sleeps/short', { note: 'calm' })
    await drainSettled()
    await apiWrite('/sleeps/short', { method: 'DELETE' })
    await backOnline()
    expect(sent).toEqual([])
  })

  test('sends a deleted entry that something else came of, as the others stay', async () => {
    isOnline = false
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    await add('/todos', 'bath', { repeat: 'day' })
    await edit('/todos/bath', { done: true })
    await add('/stash/merge', 'milk', { ids: ['a', 'b'] })
    await add('/feedings', 'bottle')
    await edit('/stash/c', { status: 'used', feedingId: 'bottle' })
    await drainSettled()
    for (const path of ['/todos/bath', '/stash/milk', '/feedings/bottle'])
      await apiWrite(path, { method: 'DELETE' })
    await backOnline()
    expect(sent).toHaveLength(8)
  })

  test('tells the service that an entry is gone which it knew before it was saved once more', async () => {
    await add('/notes', 'twice')
    await drainSettled()
    isOnline = false
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    await add('/notes', 'twice')
    await drainSettled()
    await apiWrite('/notes/twice', { method: 'DELETE' })
    await backOnline()
    expect(sent.at(-1)).toBe('DELETE /notes/twice')
  })

  test('keeps a child whose plan is deleted', async () => {
    isOnline = false
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    await add('/babies', 'mira')
    await drainSettled()
    await apiWrite('/med-plans/mira', { method: 'DELETE' })
    await edit('/babies/mira', { name: 'Mira' })
    await backOnline()
    expect(sent).toEqual([
      'POST /babies {"id":"mira"}',
      'DELETE /med-plans/mira',
      'PATCH /babies/mira {"name":"Mira"}',
    ])
  })

  test('shows in a profile that the service answers meanwhile', async () => {
    isOnline = false
    await edit('/me/lang', { lang: 'en' })
    await edit('/babies/otto', { name: 'Otto' })
    await edit('/me/prefs', { prefs: { 'nuvika.theme': 'dark', 'nuvika.mode': 'local' } })
    const profile = { lang: 'ru', babies: [{ id: 'mira', name: 'Mira' }, { id: 'otto' }], prefs: null }
    expect(overlayQueuedPatches(profile)).toEqual({
      lang: 'en',
      babies: [
        { id: 'mira', name: 'Mira' },
        { id: 'otto', name: 'Otto' },
      ],
      prefs: { 'nuvika.theme': 'dark' },
    })
  })

  test('is given up with the account, and the makers hear of each', async () => {
    isOnline = false
    await say('c')
    await say('d')
    dropQueueOnLogout()
    expect(faults).toEqual(['dropped: logout', 'dropped: logout'])
    expect(hasPending()).toBe(false)
  })
})

describe('an answer decides what becomes of a write', () => {
  const cases: { name: string; answer: Answer; left: Partial<OutboxItem>[]; fault?: string }[] = [
    {
      name: 'refused for what it says: held',
      answer: { status: 422 },
      left: [{ tries: 8, held: true }, {}],
      fault: 'held: 422',
    },
    { name: 'a fault of the service: later', answer: { status: 500 }, left: [{ tries: 1, sent: true }, {}] },
    { name: 'the service is down: everything waits', answer: { status: 503 }, left: [{ sent: true }, {}] },
    {
      name: 'a page in place of an answer: everything waits',
      answer: pageOf(404),
      left: [{ sent: true }, {}],
    },
    {
      name: 'too large for the way: held',
      answer: pageOf(413),
      left: [{ tries: 8, held: true }, {}],
      fault: 'held: 413 size',
    },
    { name: 'signed out: everything waits', answer: { status: 401 }, left: [{}, {}] },
    {
      name: 'it can never be taken: dropped',
      answer: { status: 410, code: 'gone' },
      left: [],
      fault: 'dropped: 410 gone',
    },
  ]
  test.for(cases)('$name', async ({ answer, left, fault }) => {
    answers = [answer]
    changeQueue(
      () => [
        { id: '1', method: 'POST', path: '/notes', body: { id: 'n' } },
        { id: '2', method: 'PATCH', path: '/notes/n', body: { text: 'more' } },
      ],
      'test',
    )
    await flushOutbox()
    expect(readQueue()).toMatchObject(left)
    expect(readQueue()).toHaveLength(left.length)
    expect(faults).toEqual(fault ? [fault] : [])
    if (left.length === 0) return
    after(7)
    await flushOutbox()
    expect(hasPending()).toBe(false)
  })

  test('writes of a child too many wait until there is room', async () => {
    answers = [{ status: 409, code: 'err.babyLimit' }]
    changeQueue(
      () => [
        { id: '1', path: '/babies', body: { id: 'fourth' } },
        { id: '2', path: '/sleeps?baby=fourth', body: { id: 's' } },
      ],
      'test',
    )
    await flushOutbox()
    expect(readShelf()).toMatchObject({ fourth: [{ id: '2' }] })
    await add('/babies', 'fourth')
    await drainSettled()
    expect(sent.at(-1)).toBe('POST /sleeps {"id":"s"}')
    expect(hasPending()).toBe(false)
  })

  test('nothing of a child too many waits after its deletion', async () => {
    answers = [{ status: 409, code: 'err.babyLimit' }]
    changeQueue(
      () => [
        { id: '1', path: '/babies', body: { id: 'fourth' } },
        { id: '2', path: '/sleeps?baby=fourth', body: { id: 's' } },
        { id: '3', method: 'DELETE', path: '/babies/fourth' },
      ],
      'test',
    )
    await flushOutbox()
    expect(sent).toHaveLength(1)
    expect(hasPending()).toBe(false)
  })
})

describe('two phones at one bed', () => {
  const start = { id: 'mine', startedAt: '2026-03-09T19:00:00Z' }
  const open = { id: 'theirs', startedAt: '2026-03-09T20:00:00Z' }
  const end = '2026-03-09T19:40:00Z'

  test('a sleep that ended before the other began is sent as one', async () => {
    answers = [{ status: 409, code: 'err.sleeping', open }]
    changeQueue(
      () => [
        { id: '1', method: 'POST', path: '/sleeps', body: start },
        { id: '2', method: 'PATCH', path: '/sleeps/mine', body: { endedAt: end } },
      ],
      'test',
    )
    await flushOutbox()
    expect(sent[1]).toBe(`POST /sleeps ${JSON.stringify({ ...start, endedAt: end })}`)
    expect(hasPending()).toBe(false)
  })

  test('so is a feeding, without its pause', async () => {
    answers = [{ status: 409, code: 'err.feedingOpen', open }]
    const act = (action: string, minute: number) => ({
      id: action,
      path: '/breast/mine',
      body: { action, at: `2026-03-09T19:${minute}:00Z` },
    })
    changeQueue(
      () => [
        { id: '1', path: '/breast', body: { ...start, side: 'l' } },
        ...[act('pause', 10), act('resume', 15), act('finish', 40)],
      ],
      'test',
    )
    await flushOutbox()
    const fed = { id: 'mine', side: 'l', at: end, durationMs: 35 * 60_000 }
    expect(sent[1]).toBe(`POST /breast ${JSON.stringify(fed)}`)
  })

  test('later edits follow a sleep that the service added to the open one', async () => {
    answers = [{ status: 200, merged: open }]
    const merged = vi.fn()
    addEventListener('nuvika:merged', merged, { once: true })
    changeQueue(
      () => [
        { id: '1', method: 'POST', path: '/sleeps', body: start },
        { id: '2', method: 'PATCH', path: '/sleeps/mine', body: { note: 'calm' } },
      ],
      'test',
    )
    await flushOutbox()
    expect(sent[1]).toBe('PATCH /sleeps/theirs {"note":"calm"}')
    expect(merged).toHaveBeenCalledOnce()
    await edit('/sleeps/mine', { note: 'later' })
    await drainSettled()
    expect(sent[2]).toBe('PATCH /sleeps/theirs {"note":"later"}')
    await replayWrite({ id: 'woke', method: 'PATCH', path: '/sleeps/mine', body: { wake: true } })
    await flushOutbox()
    expect(sent[3]).toBe('PATCH /sleeps/theirs {"wake":true}')
  })

  test('a medicine plan keeps what both changed', async () => {
    const plan = { items: [{ name: 'Iron' }, { name: 'Zinc' }], rev: 7 }
    answers = [{ status: 409, plan }]
    const body = {
      items: [{ name: 'Vitamin D' }, { name: 'Gone' }, { name: 'iron ', dose: 2 }],
      seen: ['Iron', 'Gone'],
      baseRev: 5,
    }
    changeQueue(() => [{ id: '1', method: 'PUT', path: '/med-plans/mira', body }], 'test')
    await flushOutbox()
    const items = [{ name: 'Vitamin D' }, { name: 'iron ', dose: 2 }, { name: 'Zinc' }]
    expect(sent[1]).toBe(
      `PUT /med-plans/mira ${JSON.stringify({ items, baseRev: 7, seen: ['iron', 'zinc'] })}`,
    )
  })

  test('a medicine that somebody stopped stays so when this phone adds to an older plan', async () => {
    const [iron, zinc] = [{ name: 'Iron' }, { name: 'Zinc' }]
    notePlansRead([{ babyId: 'mira', rev: 5, items: [iron] }])
    notePlansRead([{ babyId: 'mira', rev: 6, items: [] }])
    const stopped = { ...iron, ended: '2026-03-09' }
    answers = [{ status: 409, plan: { items: [stopped], rev: 6 } }]
    const body = { items: [iron, zinc], seen: ['iron'], baseRev: 5 }
    await apiWrite('/med-plans/mira', { method: 'PUT', body })
    await drainSettled()
    expect(sent).toEqual([
      `PUT /med-plans/mira ${JSON.stringify(body)}`,
      `PUT /med-plans/mira ${JSON.stringify({ items: [stopped, zinc], baseRev: 6, seen: ['iron'] })}`,
    ])
  })

  test('a plan that is changed while an older one is on its way stays in sight', async () => {
    const { covers, write } = localSide
    const shown: unknown[] = []
    connectLocalSide({
      covers: () => true,
      write: async (_, { body }) => void shown.push(JSON.parse(String(body)).items.length),
    })
    const answer = globalThis.fetch
    let goOn = () => {}
    const isHeld = new Promise<void>((resolve) => {
      goOn = resolve
    })
    const ask = vi.fn(async (...request: Parameters<typeof fetch>) => {
      await isHeld
      return answer(...request)
    })
    vi.stubGlobal('fetch', ask)
    answers = [{ status: 409, plan: { items: [], rev: 7 } }]
    const change = (...names: string[]) => {
      const body = { items: names.map((name) => ({ name })), seen: [], baseRev: 5 }
      return apiWrite('/med-plans/mira', { method: 'PUT', body })
    }
    await change('Iron')
    await expect.poll(() => ask.mock.calls.length).toBe(1)
    await change('Iron', 'Zinc')
    goOn()
    await drainSettled()
    connectLocalSide({ covers, write })
    expect(shown).toEqual([1, 2])
  })

  test('a formula plan keeps the days and the names that either changed', async () => {
    const before = { id: 'f', name: 'Old', from: '2026-03-01', to: null, ok: ['2026-03-02', '2026-03-03'] }
    const theirs = { ...before, name: 'Theirs', to: '2026-03-09', ok: ['2026-03-02'] }
    const added = { id: 'new', name: 'Next', from: '2026-03-09', to: null }
    answers = [{ status: 409, plan: { items: [theirs, added], rev: 7 } }]
    const body = {
      items: [{ ...before, name: 'Ours', ok: [...before.ok, '2026-03-04'] }],
      base: [before, { id: 'gone' }],
      seen: ['f', 'gone'],
      baseRev: 5,
    }
    changeQueue(() => [{ id: '1', method: 'PUT', path: '/formula-plans/mira', body }], 'test')
    await flushOutbox()
    const { items, seen, baseRev } = JSON.parse(sent[1]?.replace(/^[^{]*/, '') ?? '{}')
    expect({ seen, baseRev }).toEqual({ seen: ['f', 'new'], baseRev: 7 })
    expect(items).toEqual([
      { ...before, name: 'Ours', to: '2026-03-09', ok: ['2026-03-02', '2026-03-04'] },
      added,
    ])
  })
})

test('a time in the future is refused before it is kept', async () => {
  const tomorrow = new Date(Date.now() + DAY_MS).toISOString()
  await expect(add('/sleeps', 'late', { startedAt: tomorrow })).rejects.toMatchObject({ code: 'err.future' })
  expect(hasPending()).toBe(false)
})
