import { afterEach, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'
import { Refusal } from '../../../tests/phone/plugin'

const shell = putShell('android')
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false, querySelector: () => null }))
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('navigator', { onLine: true, languages: ['en-US'], userAgent: '' })
vi.stubGlobal('addEventListener', () => {})
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')

let sent: string[] = []
/** What the service answers to a write instead of taking it; 0 while there is no connection. */
let refusals: Record<string, number> = {}
vi.stubGlobal('fetch', async (input: string, { method, body }: RequestInit = {}) => {
  const path = new URL(input).pathname.replace('/api', '')
  if (path === '/fault') return new Response()
  const status = refusals[`${method} ${path}`] ?? refusals.all ?? 200
  if (status === 0) throw new TypeError('Failed to fetch')
  sent.push([method, path, body].filter(Boolean).join(' '))
  return Response.json({ message: 'No' }, { status })
})

const { connectLocalSide } = await import('../request/localSide')
const { openDiaryOf } = await import('../session/diaryIdentity')
const { setMode } = await import('../session/modes')
const { setToken } = await import('../session/token')
const { nextOccurrenceId } = await import('./nextTodo')
const { clearOutbox, drainSettled, readQueue, restoreOutbox } = await import('./outbox')
const { endSyncRedo, isSyncRedoSet, takeSyncRedo } = await import('./redo')
const { apiWrite, flushOutbox } = await import('./writes')
vi.stubGlobal('window', new EventTarget())

await restoreOutbox()
setToken('family')
setMode('cloud')
openDiaryOf({ spaceId: 'home' })
// The queue's second copy needs a page; it tells each time that it has none here.
vi.spyOn(console, 'error').mockImplementation(() => {})
vi.spyOn(console, 'warn').mockImplementation(() => {})

afterEach(async () => {
  await drainSettled()
  clearOutbox()
  sent = []
  refusals = {}
})

async function sendAll() {
  await drainSettled()
  await flushOutbox()
}

it.each<[what: string, write: string, ...bodies: Record<string, unknown>[]]>([
  ['two teeth', 'PUT /teeth', { tooth: 51, date: '2026-03-01' }, { tooth: 52, date: '2026-03-02' }],
  ['two milestones', 'PUT /milestones', { skill: 'waves' }, { skill: 'claps' }],
  ['the pause and the end of a feeding', 'POST /breast/f', { action: 'pause' }, { action: 'finish' }],
])('sends both of %s that were noted without a connection', async (_, write, ...bodies) => {
  const [method, path = ''] = write.split(' ')
  refusals = { all: 0 }
  for (const body of bodies) await apiWrite(path, { method, body })
  await drainSettled()
  refusals = {}
  await sendAll()
  expect(sent).toEqual(bodies.map((body) => `${write} ${JSON.stringify(body)}`))
})

it('keeps a medicine that waits when the next plan was made without a sight of it', async () => {
  refusals = { all: 0 }
  const plan = (names: string[], seen: string[]) =>
    apiWrite('/med-plans/mia', {
      method: 'PUT',
      body: { items: names.map((name) => ({ name })), baseRev: 0, seen },
    })
  const waiting = () => readQueue().map(({ body }) => body?.items)
  await plan(['Drops'], [])
  await plan(['Syrup'], [])
  expect(waiting()).toEqual([[{ name: 'Syrup' }, { name: 'Drops' }]])
  await plan(['Syrup'], ['Syrup', 'Drops'])
  expect(waiting()).toEqual([[{ name: 'Syrup' }]])
})

it('brings a deleted to-do back', async () => {
  await apiWrite('/todos/bath', { method: 'DELETE' })
  await sendAll()
  await apiWrite('/todos/bath', { method: 'PATCH', body: { restore: true } })
  await sendAll()
  expect(sent).toEqual(['DELETE /todos/bath', 'PATCH /todos/bath {"restore":true}'])
})

it('deletes a to-do a second time that was brought back while the first deletion was on its way', async () => {
  const answer = fetch
  let arrive = () => {}
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve
  })
  vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
    const answered = await answer(input, init)
    await arrival
    return answered
  })
  await apiWrite('/todos/bath', { method: 'DELETE' })
  await expect.poll(() => sent).toEqual(['DELETE /todos/bath'])
  await apiWrite('/todos/bath', { method: 'PATCH', body: { restore: true } })
  await apiWrite('/todos/bath', { method: 'DELETE' })
  arrive()
  vi.stubGlobal('fetch', answer)
  await sendAll()
  expect(sent.at(-1)).toBe('DELETE /todos/bath')
})

it('takes edits of an entry again whose deletion the service has refused', async () => {
  refusals = { 'DELETE /moments/smile': 409 }
  await apiWrite('/moments/smile', { method: 'DELETE' })
  await sendAll()
  await apiWrite('/moments/smile', { method: 'PATCH', body: { text: 'First smile' } })
  await sendAll()
  expect(sent.at(-1)).toBe('PATCH /moments/smile {"text":"First smile"}')
})

it('edits the next of a repeated to-do, though that was deleted before it came again', async () => {
  const next = nextOccurrenceId('bath')
  await apiWrite(`/todos/${next}`, { method: 'DELETE' })
  await apiWrite('/todos/bath', { method: 'PATCH', body: { done: true } })
  await apiWrite(`/todos/${next}`, { method: 'PATCH', body: { time: '19:00' } })
  await sendAll()
  expect(sent.at(-1)).toBe(`PATCH /todos/${next} {"time":"19:00"}`)
})

it('sends what a parent has put right in place of what the service didn’t take', async () => {
  refusals = { 'POST /weights': 400 }
  await apiWrite('/weights', { body: { id: 'w', grams: 51 } })
  await drainSettled()
  refusals = {}
  sent = []
  await apiWrite('/weights/w', { method: 'PATCH', body: { grams: 5_100 } })
  await sendAll()
  expect(sent[0]).toBe('POST /weights {"id":"w","grams":5100}')
})

it('lets a write that is forbidden hold up no other one', async () => {
  refusals = { 'POST /visits': 403 }
  await apiWrite('/visits', { body: { id: 'doctor' } })
  await apiWrite('/moments', { body: { id: 'smile' } })
  await sendAll()
  expect([sent.at(-1), readQueue().length]).toEqual(['POST /moments {"id":"smile"}', 1])
})

it('waits for no time that only a wrong clock could tell', async () => {
  const day = 86_400_000
  const start = Date.now()
  const clock = vi.spyOn(Date, 'now')
  refusals = { all: 500 }
  await apiWrite('/feedings/f', { method: 'PATCH', body: { amountMl: 90 } })
  await drainSettled()
  clock.mockReturnValue(start + 365 * day)
  await sendAll()
  clock.mockReturnValue(start + 2 * day)
  refusals = {}
  sent = []
  await sendAll()
  clock.mockRestore()
  expect(sent).toEqual(['PATCH /feedings/f {"amountMl":90}'])
})

it('tells a parent what the diary on this device finds wrong, and keeps nothing of it', async () => {
  const answer = { message: 'Too heavy', code: 'err.weightMax' }
  connectLocalSide({ covers: () => true, write: async () => Response.json(answer, { status: 400 }) })
  const weight = apiWrite('/weights', { body: { id: 'w', grams: 99_000 } })
  await expect(weight).rejects.toThrow('Too heavy')
  connectLocalSide({ covers: () => false })
})

it('fetches the diary anew when it could not take out an entry that the service never heard of', async () => {
  Object.assign(navigator, { onLine: false })
  refusals = { all: 0 }
  const missing = async () => Response.json({ code: 'err.babyMissing' }, { status: 404 })
  connectLocalSide({ covers: () => true, write: missing })
  await apiWrite('/pumpings', { body: { id: 'p', totalMl: 27 } })
  await drainSettled()
  takeSyncRedo()
  endSyncRedo()
  await apiWrite('/pumpings/p', { method: 'DELETE' })
  connectLocalSide({ covers: () => false })
  Object.assign(navigator, { onLine: true })
  expect([readQueue(), isSyncRedoSet()]).toEqual([[], true])
})

it('keeps nothing of what it could not save, also where the phone knows that it is offline', async () => {
  const { write } = { ...shell.parts.DiaryStorage }
  Object.assign(navigator, { onLine: false })
  refusals = { all: 0 }
  Object.assign(shell.parts.DiaryStorage ?? {}, {
    write() {
      throw new Refusal('DISK_FULL')
    },
  })
  const message = apiWrite('/feedback', { body: { id: 'm', text: 'Hello' }, chat: true })
  await expect(message).rejects.toThrow('err.saveFailed')
  Object.assign(shell.parts.DiaryStorage ?? {}, { write })
  Object.assign(navigator, { onLine: true })
  expect(readQueue()).toEqual([])
})

it('deletes with the service, too, what arrived there while the connection broke', async () => {
  const answer = fetch
  vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
    await answer(input, init)
    // The phone has left the house, and knows it.
    Object.assign(navigator, { onLine: false })
    throw new TypeError('Failed to fetch')
  })
  await apiWrite('/health/events', { body: { id: 'dose', kind: 'med' } })
  await drainSettled()
  await apiWrite('/health/events/dose', { method: 'DELETE' })
  vi.stubGlobal('fetch', answer)
  Object.assign(navigator, { onLine: true })
  await sendAll()
  expect(sent).toContain('DELETE /health/events/dose')
})
