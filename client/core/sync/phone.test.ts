import { beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'
import { Refusal } from '../../../tests/phone/plugin'

const shell = putShell('android')
/**
 * A real EventTarget, so that code can listen for `visibilitychange` here; there are no elements
 * to find.
 */
const page = Object.assign(new EventTarget(), { hidden: false, querySelector: () => null })
vi.stubGlobal('document', page)
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('navigator', { onLine: true, languages: ['en-US'], userAgent: '' })
vi.stubGlobal('addEventListener', () => {})
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')

/** The phone tells its push token to whoever listens. */
const listeners = new Map<string, (event: { value: string }) => void>()
/**
 * Kept across the notification tests: each starts with the token that the one before it told last.
 */
let pushToken = 'first'
const tellToken = (value: string) => {
  pushToken = value
  // Goes through a copy, because a Map also visits what is added during the loop: a listener that
  // joins while the token is told would hear it in the same round.
  for (const listener of [...listeners.values()]) listener({ value })
}
Reflect.get(globalThis, 'Capacitor').nativeCallback = async (
  plugin: string,
  _method: string,
  { eventName }: { eventName: string },
  listener: (event: { value: string }) => void,
) => {
  const id = `${listeners.size}`
  if (plugin === 'PushNotifications' && eventName === 'registration') listeners.set(id, listener)
  return id
}

/**
 * One line for each request, such as `POST /me/push/token first`; the token is left out when the
 * body has none.
 */
let sent: string[] = []
/**
 * Awaited after the request is noted in `sent` and before `isOnline` is read. A test can thus look
 * at the store while a request is under way, or hold it open with a promise.
 */
let onRequest: () => unknown = () => {}
const space = 'home'
let isOnline = true
vi.stubGlobal('fetch', async (input: string, init: RequestInit = {}) => {
  const path = new URL(input).pathname.replace('/api', '')
  const { token } = JSON.parse(String(init.body ?? '{}'))
  sent.push([init.method, path, token].filter(Boolean).join(' '))
  await onRequest()
  // A real fetch also fails with a TypeError when there is no network. The request stands in
  // `sent` all the same.
  if (!isOnline) throw new TypeError('Failed to fetch')
  return Response.json(path === '/me' ? { spaceId: space } : {})
})

/**
 * Loaded with `await import`, since static imports would run before the stubs above.
 */
const { setFaultHook } = await import('../reports/faults')
const { setMode } = await import('../session/modes')
const { diaryIdentity, forgetDiaryIdentity, openDiaryOf } = await import('../session/diaryIdentity')
const { setToken } = await import('../session/token')
const { durableState } = await import('../storage/durable')
const { durableRead } = await import('../storage/nativeStore')
const { drainSettled, readQueue, restoreOutbox } = await import('./outbox')
const { enqueueItem } = await import('./queue')
const { apiWrite, flushOutbox } = await import('./writes')
const journal = await import('./mergeJournal')
const push = await import('../session/push')

await restoreOutbox()
setToken('guest')
setMode('cloud')

// `isOnline`, the queue and the parts of the shell are not reset here, which is why the tests do
// that themselves.
beforeEach(() => {
  // The queue's second copy needs a page; it tells each time that it has none here.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  sent = []
  onRequest = () => {}
})

/** The phone's store takes nothing more, until it has room again. */
function fillPhone() {
  // Only `write` is replaced, so what is stored can still be read. The copy taken here is what the
  // returned function puts back.
  const storage = { ...shell.parts.DiaryStorage }
  const write = () => {
    throw new Refusal('DISK_FULL')
  }
  Object.assign(shell.parts, { DiaryStorage: { ...storage, write } })
  return () => Object.assign(shell.parts, { DiaryStorage: storage })
}

const say = (id: string) => apiWrite('/feedback', { body: { id, text: 'Hello' }, chat: true })

it('keeps the first words of a new account under the name of its diary', async () => {
  forgetDiaryIdentity()
  let kept = ''
  onRequest = () => {
    // Runs at each request, so what remains is the store's state at the last one, `POST
    // /feedback`: the words were kept before they were sent.
    kept = durableState.getItem('nuvika:queue') ?? ''
  }
  await say('hello')
  expect(sent).toEqual(['GET /me', 'POST /feedback'])
  expect(kept).toContain('hello')
  expect(diaryIdentity()).toBe('account:home')
})

it('tells a family without a connection why a first choice can not be kept', async () => {
  forgetDiaryIdentity()
  isOnline = false
  await expect(say('lost')).rejects.toMatchObject({ name: 'NetError' })
  isOnline = true
})

it('takes what a phone has no room for straight to the service, or says that it is not saved', async () => {
  const makeRoom = fillPhone()
  // Resolves although nothing can be stored, because the service answers. Without a connection
  // neither way is open, and the write must fail instead of seeming kept.
  await say('heard')
  isOnline = false
  await expect(say('lost')).rejects.toThrow('err.saveFailed')
  isOnline = true
  makeRoom()
  expect(readQueue()).toEqual([])
})

it('keeps an entry, and its edits, when there was no room to delete it', async () => {
  const storage = { ...shell.parts.DiaryStorage }
  let isFull = false
  let answer = () => {}
  const write: typeof storage.write = async (changes) => {
    // A waiting removal carries its method in the stored text, so this recognises it before the
    // phone is full.
    const isRemoval = JSON.stringify(changes).includes('DELETE')
    if (!isFull && !isRemoval) return storage.write?.(changes)
    // Lets the held request go and waits until sending has ended, so that the refusal comes only
    // after the queue has moved on.
    answer()
    await drainSettled()
    throw new Refusal('DISK_FULL')
  }
  const edit = (id: string) => apiWrite(`/notes/${id}`, { method: 'PATCH', body: { text: 'More' } })
  const remove = (id: string) => apiWrite(`/notes/${id}`, { method: 'DELETE' })
  isOnline = false
  Object.assign(navigator, { onLine: false })
  await apiWrite('/notes', { body: { id: 'new' } })
  await drainSettled()
  Object.assign(shell.parts, { DiaryStorage: { ...storage, write } })
  // Both start before the removal is refused. The edit must outlive it, and shows up later as
  // `PATCH /notes/known`.
  const [removal, meanwhile] = [remove('known'), edit('known')]
  await expect(removal).rejects.toThrow('err.saveFailed')
  await meanwhile
  await drainSettled()

  // Tapped twice, and the queue was on its way at the first time only.
  onRequest = () =>
    new Promise<void>((resolve) => {
      answer = resolve
      isFull = true
    })
  void flushOutbox()
  await expect.poll(() => isFull).toBe(true)
  const removals = await Promise.allSettled([remove('new'), remove('new')])
  expect(removals.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  onRequest = () => {}
  Object.assign(shell.parts, { DiaryStorage: storage })
  isOnline = true
  Object.assign(navigator, { onLine: true })
  // Forgets the tries made without a connection, so that the list below holds only what arrives.
  sent = []
  await edit('new')
  await drainSettled()
  expect(sent).toEqual(['PATCH /notes/known', 'POST /notes', 'PATCH /notes/new'])
})

it('leaves an entry as it was when there was no room for several corrections at once', async () => {
  const correct = (text: string) => apiWrite('/notes/known', { method: 'PATCH', body: { text } })
  isOnline = false
  await correct('kept')
  await drainSettled()
  const makeRoom = fillPhone()
  // All three start at once, so each may build on one that is refused later. The queue must return
  // to `kept`, not to `one` or `two`.
  const outcomes = await Promise.allSettled(['one', 'two', 'three'].map(correct))
  makeRoom()
  isOnline = true
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected'])
  expect(readQueue().map(({ body }) => body)).toEqual([{ text: 'kept' }])
  await flushOutbox()
})

it('leaves what was said later behind what was said first when there was no room for more', async () => {
  const smiled = (date: string) => apiWrite('/milestones', { method: 'PUT', body: { skill: 'smile', date } })
  const dates = () => readQueue().map(({ body }) => body?.date)
  isOnline = false
  await smiled('2026-05-30')
  await drainSettled()
  // From a store that could be read only after this was written.
  for (const item of readQueue())
    enqueueItem({ ...item, id: `${item.id}|later`, body: { ...item.body, date: '2026-05-16' } })
  const makeRoom = fillPhone()
  await expect(smiled('2026-05-12')).rejects.toThrow('err.saveFailed')
  makeRoom()
  expect(dates()).toEqual(['2026-05-30', '2026-05-16'])
  isOnline = true
  await flushOutbox()
})

it('sends quick first choices in their order', async () => {
  forgetDiaryIdentity()
  const react = (emoji: string) => apiWrite(`/messages/${emoji}/reaction`, { body: { emoji }, chat: true })
  await Promise.all([react('1'), react('2')])
  // Both begin without a known diary, yet `/me` is asked only once.
  expect(sent).toEqual(['GET /me', 'POST /messages/1/reaction', 'POST /messages/2/reaction'])
})

it('writes on in a new diary, and tells the makers what the old one never got', async () => {
  isOnline = false
  await say('late')
  isOnline = true
  const faults: string[] = []
  setFaultHook((source, { message, place }) => faults.push(`${source}: ${message} ${place}`))
  openDiaryOf({ spaceId: 'other' })
  await say('on time')
  expect(faults).toEqual(['dropped: other diary POST /feedback'])
  expect(readQueue()).toEqual([])
  // Back to the diary that the made-up service names, for the tests that follow.
  openDiaryOf({ spaceId: 'home' })
})

describe('while two diaries are brought together', () => {
  it('nothing is written, until the service has answered', async () => {
    await journal.beginMergeJournal('token', { rows: [] })
    await expect(say('lost')).rejects.toMatchObject({ status: 423 })
    await journal.commitMergeJournal()
    expect(await journal.readMergeJournal()).toMatchObject({ phase: 'committed', token: 'token' })
    // The calls run in turn: after a 500 the journal stays, and a 409 then clears it.
    expect([await journal.clearJournalOnRefusal(500), await journal.clearJournalOnRefusal(409)]).toEqual([
      false,
      true,
    ])
    expect(await durableRead('system', 'merge')).toEqual([])
    await say('heard')
    expect(sent).toEqual(['POST /feedback'])
  })

  it('a diary of years is noted in pieces that a phone can read again', async () => {
    // Each repeat takes 11 bytes in UTF-8 but 6 units in a string, so this is 4.4 million bytes.
    // The moon is two units, and a cut between them would spoil it, which the comparison would
    // show.
    const body = { rows: 'Сон 🌙'.repeat(400_000) }
    await journal.beginMergeJournal('token', body)
    expect(await journal.readMergeBody()).toEqual(body)
    const pieces = await durableRead('merge')
    // Measured as a Blob, because `length` counts units and not bytes.
    expect(Math.max(...pieces.map(({ value }) => new Blob([value]).size))).toBeLessThan(500_000)
    await journal.clearMergeJournal()
    expect(await durableRead('merge')).toEqual([])
  })

  it('a merge that could not be noted leaves the family free to write', async () => {
    const storage = { ...shell.parts.DiaryStorage }
    const write = () => {
      throw new Refusal('DISK_FULL')
    }
    Object.assign(shell.parts, { DiaryStorage: { ...storage, write } })
    await expect(journal.beginMergeJournal('token', {})).rejects.toMatchObject({ code: 'DISK_FULL' })
    Object.assign(shell.parts, { DiaryStorage: storage })
    // Would fail with 423 if the refused journal still blocked writing.
    await say('still here')
  })
})

describe('notifications', () => {
  beforeEach(() => {
    Object.assign(shell.parts.PushNotifications ?? {}, { register: () => tellToken(pushToken) })
  })

  it('go to the phone’s newest token, and to nobody after a sign-out', async () => {
    onRequest = () => {
      // Changes the token while the first one is being sent; the condition keeps the second
      // request from doing so again.
      if (pushToken === 'first') tellToken('second')
    }
    await push.startPush()
    expect(sent).toEqual(['POST /me/push/token first', 'POST /me/push/token second'])
    sent = []
    await push.unregisterPush()
    tellToken('third')
    expect(sent).toEqual(['DELETE /me/push/token second'])
  })

  it('go to the next family on the phone, though it took long to leave the last one', async () => {
    await push.startPush()
    sent = []
    let answer = () => {}
    // Holds the DELETE open, so that the next family starts in the middle of it. The hook is
    // replaced before `answer()`, and later requests pass at once.
    onRequest = () => new Promise<void>((resolve) => (answer = resolve))
    const leaving = push.unregisterPush()
    await expect.poll(() => sent).toEqual([expect.stringContaining('DELETE')])
    setToken('next')
    await push.startPush()
    onRequest = () => {}
    answer()
    await leaving
    await expect.poll(() => sent).toContainEqual(expect.stringContaining('POST'))
  })

  it('can’t reach a phone whose family has left without a connection, and reach the next one', async () => {
    const [register, unregister] = [vi.fn(() => tellToken('new')), vi.fn()]
    Object.assign(shell.parts.PushNotifications ?? {}, { register, unregister })
    await push.startPush()
    isOnline = false
    await expect(push.unregisterPush()).rejects.toThrow()
    // The service can't be told, so the phone itself has to give up its token; the next start must
    // then register a second time.
    expect(unregister).toHaveBeenCalledTimes(1)
    isOnline = true
    sent = []
    await push.startPush()
    expect(register).toHaveBeenCalledTimes(2)
    expect(sent).toEqual(['POST /me/push/token new'])
  })
})

it('opens without the second copy of the queue when that never comes, and looks again at the next start', async () => {
  shell.renew()
  vi.resetModules()
  // Opening gives a request that never reports success or failure, so only a deadline can end the
  // wait.
  vi.stubGlobal('indexedDB', { open: () => ({}) })
  vi.useFakeTimers()
  const fresh = await import('./outbox')
  // The expectation is attached before the clock moves; otherwise the rejection would come with
  // nobody to catch it.
  const start = expect(fresh.restoreOutbox()).rejects.toMatchObject({ recoveryCode: 'deadline' })
  await vi.advanceTimersByTimeAsync(2_000)
  await start
  vi.useRealTimers()
  // No schema is noted after the failure, so the next start doesn't take the restoring as done.
  expect(await durableRead('system', 'stateSchema')).toEqual([])
})
