/*
 * Plays several runs of the app on one simulated phone and checks which writes are still queued in
 * a later run. Each `start()` loads the app's modules afresh, while the phone's store, page
 * storage and the database copy last for the whole test, so a later run knows just what an earlier
 * one has kept. Most tests stay offline, which leaves writes waiting. The second half makes the
 * store refuse reads or writes for a while, and checks how what was written meanwhile joins what
 * was stored before.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'
import { Refusal } from '../../../tests/phone/plugin'

/**
 * The shell and the globals below have to stand before any app module loads, which is why
 * `start()` imports those dynamically.
 */
const shell = putShell('android')
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false, querySelector: () => null }))
vi.stubGlobal('navigator', { onLine: true, languages: ['en-US'], userAgent: '' })
vi.stubGlobal('addEventListener', () => {})
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')

/**
 * While this is false, `fetch` fails with a TypeError, as it does without a network, and nothing
 * gets into `sent`.
 */
let isOnline = false
let sent: string[] = []
vi.stubGlobal('fetch', async (input: string, { method }: RequestInit = {}) => {
  if (!isOnline) throw new TypeError('Failed to fetch')
  sent.push(`${method} ${new URL(input).pathname.replace('/api', '')}`)
  return Response.json({})
})

/** The queue's second copy, in the page's database. */
const database = vi.hoisted(() => ({ copy: undefined as unknown, slowMs: 0 }))
vi.mock('./shadow', () => ({
  readShadow: async () => database.copy,
  writeShadow: async (copy: unknown) => {
    // The copy changes only after this delay, so a test can act while a write to it is under way.
    await new Promise((resolve) => setTimeout(resolve, database.slowMs))
    // A clone, as a real database would keep: later changes to the queue's objects must not reach
    // what was stored.
    database.copy = structuredClone(copy)
  },
}))

beforeEach(() => {
  database.copy = undefined
  shell.renew()
  vi.stubGlobal('localStorage', new TestStorage())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  isOnline = false
  sent = []
})

/** The app starts on the phone as the last run has left it. */
async function start(isDiaryKnown = true) {
  // Drops the state that the modules of the last run held. The imports have to follow it, or they
  // would return the old instances.
  vi.resetModules()
  const { openDiaryOf } = await import('../session/diaryIdentity')
  const { sendBeforeEnd } = await import('../session/ending')
  const { setMode } = await import('../session/modes')
  const { setToken } = await import('../session/token')
  const { flushDurableState } = await import('../storage/phoneState')
  const { drainSettled, readQueue, restoreOutbox } = await import('./outbox')
  const { apiWrite } = await import('./writes')
  if (isDiaryKnown) openDiaryOf({ spaceId: 'home' })
  // A locked store may make this fail; the run then goes on with a queue that hasn't been read in
  // full.
  await restoreOutbox().catch(() => {})
  setToken('family')
  setMode('cloud')
  // Lets the sending end before the phone's state is flushed, so that the next `start()` finds
  // what came of both.
  const settle = async () => {
    await drainSettled()
    await flushDurableState()
  }
  return { apiWrite, readQueue, sendBeforeEnd, settle }
}

it('finds again all that it called safe, however many photos the family has sent to the chat', async () => {
  const { apiWrite, settle } = await start()
  const safe: string[] = []
  const say = async (path: string, id: string, photos: string[], chat: boolean) => {
    await apiWrite(path, { body: { id, photos }, chat })
    // Reached only when the write was accepted. A rejected one throws before this, so `safe` lists
    // exactly what the family was told is kept.
    safe.push(id)
  }
  await say('/moments', 'smile', [], false)
  // How many of these large messages are accepted is left open: a rejection is ignored here, and
  // its id is missing from `safe` too.
  for (const id of ['a', 'b', 'c']) await say('/feedback', id, ['A'.repeat(900_000)], true).catch(() => {})
  await settle()
  const { readQueue } = await start()
  expect(readQueue().map(({ body }) => body?.id)).toEqual(safe)
})

it('finds what an older version has let grow larger than a phone can read', async () => {
  const message = (id: string) => ({ id, path: '/feedback', body: { id, photos: ['A'.repeat(900_000)] } })
  const q = [
    message('a'),
    { id: 'smile', path: '/moments', body: { id: 'smile' } },
    message('b'),
    message('c'),
  ]
  // The same list lies in both places, here and in the store's `state` row: three messages of
  // 900,000 characters around one small entry.
  database.copy = { rev: 4, q }
  const rows = { 'system stateSchema': '1', 'state nuvika:queue': JSON.stringify(q) }
  const changes = Object.entries(rows).map(([place, value]) => {
    // For example, 'state nuvika:queue' becomes the store `state` and the key `nuvika:queue`.
    const [store, key] = place.split(' ')
    return { store, key, value }
  })
  shell.parts.DiaryStorage?.write?.({ changes })
  const { readQueue, settle } = await start()
  expect(new Set(readQueue().map(({ id }) => id))).toEqual(new Set(['a', 'smile', 'b', 'c']))
  await settle()
  // Less is asked of the second start: the small entry must not be lost along with the large ones.
  expect((await start()).readQueue().map(({ id }) => id)).toContain('smile')
})

describe('a store that was locked when the app started', () => {
  /** The phone’s store refuses to do this; answers how to let it again. */
  function refuse(what: 'read' | 'write') {
    // The working function is taken before it is replaced, so the returned callback can put it
    // back.
    const act = shell.parts.DiaryStorage?.[what]
    const refusing = () => {
      throw new Refusal('LOCKED')
    }
    Object.assign(shell.parts.DiaryStorage ?? {}, { [what]: refusing })
    return () => Object.assign(shell.parts.DiaryStorage ?? {}, { [what]: act })
  }

  async function startLocked() {
    const { apiWrite, settle } = await start()
    await apiWrite('/moments', { body: { id: 'smile' } })
    await settle()
    // Locked only after `smile` has been settled into the store: the next run has an entry waiting
    // there that it can't see.
    const unlock = refuse('read')
    return { ...(await start()), unlock }
  }

  it('is read again before a sign-out, and sent', async () => {
    const { sendBeforeEnd, unlock } = await startLocked()
    // While the store can't be read, nobody can tell that nothing waits, so the answer must not be
    // true.
    expect(await sendBeforeEnd()).toBe(false)
    unlock()
    isOnline = true
    expect([await sendBeforeEnd(), sent]).toEqual([true, ['POST /moments']])
  })

  it('keeps with what was written meanwhile more than it can read at once', async () => {
    const photos = ['A'.repeat(900_000)]
    const { apiWrite, settle } = await start()
    await apiWrite('/feedback', { body: { id: 'a', photos }, chat: true })
    await settle()
    const unlock = refuse('read')
    const locked = await start()
    await locked.apiWrite('/feedback', { body: { id: 'b', photos }, chat: true })
    unlock()
    // The first start joins both messages, the second shows that the joined queue could be written
    // and read again.
    for (const _ of ['joined', 'read again']) {
      const { readQueue, settle } = await start()
      await settle()
      expect(new Set(readQueue().map(({ body }) => body?.id))).toEqual(new Set(['a', 'b']))
    }
  })

  it('gets what the page had no room for either', async () => {
    const { apiWrite, readQueue, sendBeforeEnd, unlock } = await startLocked()
    // From here on page storage refuses every write, so `doctor` can't be kept there while the
    // phone's store is locked as well.
    const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('No room', 'QuotaExceededError')
    })
    await apiWrite('/visits', { body: { id: 'doctor' } })
    unlock()
    await sendBeforeEnd()
    full.mockRestore()
    // What was stored earlier comes first, though this run learnt of it later.
    expect(readQueue().map(({ body }) => body?.id)).toEqual(['smile', 'doctor'])
  })

  it('gets what is still on its way into the second copy', async () => {
    vi.stubGlobal('indexedDB', {})
    const unlock = refuse('read')
    const { apiWrite, readQueue, sendBeforeEnd } = await start()
    await apiWrite('/moments', { body: { id: 'smile' } })
    const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('No room', 'QuotaExceededError')
    })
    database.slowMs = 50
    // Not awaited, because the store has to be unlocked while the slow copy is still being
    // written.
    const writing = apiWrite('/visits', { body: { id: 'doctor' } })
    await expect.poll(() => readQueue().length).toBe(2)
    unlock()
    await sendBeforeEnd()
    await writing
    full.mockRestore()
    // `beforeEach` resets neither this delay nor the `indexedDB` stub, so later tests would
    // inherit them.
    database.slowMs = 0
    vi.stubGlobal('indexedDB', undefined)
    expect(readQueue().map(({ body }) => body?.id)).toEqual(['smile', 'doctor'])
  })

  it('gets at the next start what the page had room for a moment later', async () => {
    vi.stubGlobal('indexedDB', {})
    const { apiWrite, readQueue, unlock } = await startLocked()
    const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('No room', 'QuotaExceededError')
    })
    database.slowMs = 50
    const writing = apiWrite('/visits', { body: { id: 'doctor' } })
    // The one entry is `doctor`: `smile` is still behind the lock.
    await expect.poll(() => readQueue()).toHaveLength(1)
    // Page storage has room again before the delayed write is awaited.
    full.mockRestore()
    await writing
    unlock()
    database.slowMs = 0
    vi.stubGlobal('indexedDB', undefined)
    const next = await start()
    await next.settle()
    expect(next.readQueue().map(({ body }) => body?.id)).toEqual(['smile', 'doctor'])
  })

  it('hears once more what was said before something else', async () => {
    const { apiWrite, settle } = await start()
    const restore = { method: 'PATCH', body: { restore: true } }
    for (const write of [restore, { method: 'DELETE' }]) await apiWrite('/todos/bath', write)
    await settle()
    const unlock = refuse('read')
    const locked = await start()
    await locked.apiWrite('/todos/bath', restore)
    unlock()
    await locked.sendBeforeEnd()
    expect(locked.readQueue().map(({ method }) => method)).toEqual(['PATCH', 'DELETE', 'PATCH'])
  })

  it('gives back what it has no room for, though nobody knows the diary yet', async () => {
    const before = await start()
    await before.apiWrite('/moments', { body: { id: 'smile' } })
    isOnline = true
    // Sends `smile`, so nothing but `milk` could be left in the queue at the end.
    await before.sendBeforeEnd()
    isOnline = false
    const unlock = refuse('read')
    const { readQueue } = await start(false)
    // Without a module reset since `start(false)`, this is the same queue that `readQueue` reads.
    const queue = await import('./queue')
    const milk = { id: 'milk', path: '/stash' }
    queue.enqueueItem(milk)
    unlock()
    await queue.restoreOutbox()
    queue.unqueueItem(milk, undefined, 'not-kept')
    expect(readQueue()).toEqual([])
  })

  it('gets a deletion that was made meanwhile', async () => {
    const { apiWrite, readQueue, sendBeforeEnd, unlock } = await startLocked()
    await apiWrite('/moments/smile', { method: 'DELETE' })
    unlock()
    await sendBeforeEnd()
    // The deletion must stay behind the creation that it undoes, although this run hadn't seen
    // that when it was made.
    expect(readQueue().map(({ method }) => method)).toEqual(['POST', 'DELETE'])
  })

  it('brings nothing back that the family has deleted since', async () => {
    const locked = await startLocked()
    await locked.apiWrite('/diapers', { body: { id: 'wet' } })
    locked.unlock()
    // The next run may read the store but not write to it, so it can't put the joined queue there
    // until `free()`.
    const free = refuse('write')
    const busy = await start()
    await busy.settle().catch(() => {})
    free()
    await busy.apiWrite('/diapers/wet', { method: 'DELETE' })
    await busy.settle()
    const again = await startLocked()
    await again.apiWrite('/visits', { body: { id: 'doctor' } })
    again.unlock()
    // Neither `wet` nor its deletion may turn up again from a note that an earlier locked run has
    // left.
    expect((await start()).readQueue().map(({ body }) => body?.id)).toEqual(['smile', 'doctor'])
  })

  // Each row gives the end of the title, `isChosen`, and the ids that the next start must find.
  it.each([
    ['was ended by the service', false, ['smile']],
    ['the family has ended, though something may wait', true, []],
  ])('is emptied only by a session that %s', async (_, isChosen, left) => {
    const { unlock } = await startLocked()
    const { endSession } = await import('../session/ending')
    // Ending may fail while the store is locked. What counts is what the next start finds after
    // `unlock()`.
    await endSession({ isChosen }).catch(() => {})
    unlock()
    expect((await start()).readQueue().map(({ body }) => body?.id)).toEqual(left)
  })
})
