import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AudioTrack, Casting, Story } from '../../../../shared/stories/records'
import { setToken } from '../../../core/session/token'
import { readReadingHistory, recordProgress } from '../content/history'
import { fakeEngine } from './engine/fakeEngine'
import { openSession } from './session'

const reader = (name: string): Casting => ({ mode: 'narrator', reader: name, parts: {} })
const narration = (name: string, status: AudioTrack['status'] = 'ready'): AudioTrack => ({
  ...reader(name),
  id: `by-${name}`,
  status,
  marks: [0, 4_000, 8_000],
  ms: 12_000,
})

/** The service as far as the player asks it; an order is answered when the test says so. */
let story: Story | undefined
const orders: { casting: Casting; answer: (track: AudioTrack) => void }[] = []

async function serve(input: RequestInfo | URL, init?: RequestInit) {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href)
  if (pathname === '/api/stories/owl') {
    return story ? Response.json(story) : Response.json({ message: 'Not found' }, { status: 404 })
  }
  if (pathname === '/api/stories/owl/audio') {
    const casting: Casting = JSON.parse(String(init?.body))
    return new Promise<Response>((resolve) => {
      orders.push({ casting, answer: (track) => resolve(Response.json(track)) })
    })
  }
  return new Response(null, { status: 204 })
}

/** Lets the test's time run until this holds. */
const until = (check: () => unknown) => vi.waitFor(() => expect(check()).toBeTruthy(), { timeout: 30_000 })

let session: ReturnType<typeof openSession>
async function open() {
  session = openSession({
    id: 'owl',
    source: 'home',
    isOfDay: false,
    isNextPlanned: () => false,
    open: fakeEngine().open,
  })
  await session.load()
  return session
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', serve)
  localStorage.clear()
  setToken('family')
  orders.length = 0
  story = {
    id: 'owl',
    title: 'The owl',
    minutes: 4,
    age: 4,
    lang: 'en',
    segments: [{ text: 'Who?' }, { text: 'Who.' }, { text: 'Good night.' }],
    audio: [narration('narrator-f')],
  }
})
afterEach(() => {
  session.close()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('has a voice made for a story that nobody has read, and waits for it', async () => {
  if (story) story.audio = []
  const { state } = await open()
  await until(() => orders.length)
  expect(orders.map(({ casting }) => casting)).toEqual([{ mode: 'roles', reader: 'narrator-f', parts: {} }])
  const made: AudioTrack = { ...narration('narrator-f'), mode: 'roles' }
  orders[0]?.answer({ ...made, status: 'queued' })
  await until(() => state.get().track?.status === 'queued')
  expect(state.get().playback).toBeUndefined()
  const text = state.get().story?.segments
  if (story) story.audio = [made]
  await until(() => state.get().playback)
  expect(state.get()).toMatchObject({ track: { status: 'ready' }, playback: { playing: false } })
  expect(state.get().story?.segments).toBe(text)
})

it('goes on in the new voice where the old one paused, once it is made', async () => {
  const { state, voice, chooseCasting } = await open()
  voice.from(1, false, 0.5)
  const change = chooseCasting(reader('papa'))
  await until(() => orders.length)
  expect(state.get().playback).toMatchObject({ playing: false, at: 6 })
  orders[0]?.answer({ ...narration('papa'), marks: [2_000, 6_000, 10_000] })
  await change
  expect(state.get()).toMatchObject({ track: { id: 'by-papa' }, playback: { playing: true, at: 8 } })
})

it.each([
  ['before the order is answered', false],
  ['while the new voice is being made', true],
])('reads on in the old voice when the family changes its mind %s', async (_when, isQueued) => {
  const { state, voice, chooseCasting } = await open()
  voice.from(1, false, 0.5)
  const change = chooseCasting(reader('papa'))
  await until(() => orders.length)
  const answer = () => orders[0]?.answer(narration('papa', 'queued'))
  if (isQueued) {
    answer()
    await change
  }
  await chooseCasting(reader('narrator-f'))
  expect(state.get()).toMatchObject({ track: { id: 'by-narrator-f' }, playback: { playing: true, at: 6 } })
  answer()
  await change
  expect(state.get()).toMatchObject({ track: { id: 'by-narrator-f' }, playback: { playing: true } })
})

it('reads in the voice that was chosen last, whichever is made first', async () => {
  const { state, chooseCasting } = await open()
  const changes = [chooseCasting(reader('papa')), chooseCasting(reader('granny'))]
  await until(() => orders.length === 2)
  for (const { casting, answer } of orders.reverse()) answer(narration(casting.reader))
  await Promise.all(changes)
  expect(state.get().casting.reader).toBe('granny')
  expect(state.get().track?.id).toBe('by-granny')
  expect(state.get().story?.audio).toHaveLength(3)
})

it('forgets a story that is gone, and offers no second try', async () => {
  recordProgress('owl', 3, 9, false)
  story = undefined
  const { state } = await open()
  expect(state.get()).toMatchObject({ isMissing: true, note: expect.any(String) })
  expect(readReadingHistory()).toEqual([])
})

it('orders a voice once, however often the family asks for it', async () => {
  const { state, chooseCasting, orderVoice } = await open()
  const changes = [chooseCasting(reader('papa')), chooseCasting(reader('granny'))]
  await until(() => orders.length === 2)
  changes.push(chooseCasting(reader('papa')))
  orderVoice()
  expect(state.get().isOrdering).toBe(true)
  for (const { casting, answer } of orders) answer(narration(casting.reader, 'failed'))
  await Promise.all(changes)
  expect(orders).toHaveLength(2)
  expect(state.get()).toMatchObject({ isOrdering: false, track: { id: 'by-papa', status: 'failed' } })
  orderVoice()
  await until(() => orders.length === 3)
})
