/*
 * Runs the sync queue as several open browser pages at once and checks which entries survive a
 * closed page, a full browser or a failing database. A page here is a fresh copy of the queue
 * modules, while all copies share one fake database and, unless a test swaps it, one localStorage.
 * Tests steer failures through the flags on the database object and through a localStorage that
 * refuses writes, then open one more page to see what a new start would find. Changes reach the
 * database asynchronously, so a test awaits queueKept before it relies on them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { TestStorage } from '../../../tests/phone/nodeShell'
import type { Stored } from './shadow'

// Stays in place for every test. With indexedDB defined, the queue takes its path for browsers
// with several pages instead of the one for a phone.
vi.stubGlobal('indexedDB', { databases: async () => [{ name: 'nuvika-queue' }] })
/** The database that all open pages share: one change after the other. */
const database = vi.hoisted(() => ({ stored: undefined as unknown, isOpen: true, isAnswering: true }))
vi.mock('./shadow', () => ({
  async changeShadow(change: (stored: unknown) => unknown) {
    // The flag is read once, on entry: a call made while it is false hangs for good, even if the
    // flag is set back later. That is how a page closed in mid-write is played.
    if (!database.isAnswering) await new Promise(() => {})
    // Gives way for one timer turn, so calls of two pages overlap as they would in a browser. The
    // isOpen flag is read after it, so closing the database also fails a call already under way.
    await new Promise((resolve) => setTimeout(resolve))
    if (!database.isOpen) throw new DOMException('No database', 'UnknownError')
    // Reading, changing and storing happen in one synchronous step, so no other page's change can
    // slip between. The clones keep pages from sharing objects through the database, and a change
    // that answers undefined leaves the content as it was.
    database.stored = structuredClone(change(structuredClone(database.stored)) ?? database.stored)
  },
}))

const sleep = { id: 'sleep', path: '/sleeps' }
const feeding = { id: 'feeding', path: '/feedings' }
const tooth = { id: 'tooth', path: '/teeth' }
const idsIn = (items: readonly { id: string }[]) => items.map(({ id }) => id)

type Job = (lock: object | null) => unknown

// The database object is reset in place, because the mocked module holds a reference to that very
// object. The empty navigator has no locks; a test that needs them brings its own.
beforeEach(() => {
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('localStorage', new TestStorage())
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  Object.assign(database, { stored: undefined, isOpen: true, isAnswering: true })
})

async function openPage() {
  // Dropping the module cache gives the next imports their own module state, which is what makes
  // them a separate page. Pages must therefore be opened one after the other: a reset halfway
  // through another opening would mix their modules.
  vi.resetModules()
  const queue = await import('./queue')
  await queue.restoreOutbox()
  // Imported without another reset, so drain and redo work on the same queue module as the page
  // just opened.
  const [{ startDrain }, { isSyncRedoSet }] = [await import('./drain'), await import('./redo')]
  return { ...queue, startDrain, isSyncRedoSet }
}

/** Nothing has room in the browser's storage any more, but for what stands under one key. */
function fillBrowser(roomFor?: string) {
  // Taken before the spy replaces it; calling localStorage.setItem from inside the mock would call
  // the mock again without end.
  const { setItem } = localStorage
  return vi.spyOn(localStorage, 'setItem').mockImplementation((key, value) => {
    if (key !== roomFor) throw new DOMException('No room', 'QuotaExceededError')
    setItem.call(localStorage, key, value)
  })
}

test('two open pages lose nothing of each other, and neither brings back what the other has sent', async () => {
  const [behind, front] = [await openPage(), await openPage()]
  behind.enqueueItem(sleep)
  front.enqueueItem(feeding)
  await Promise.all([behind.queueKept(), front.queueKept()])
  // From here on, behind knows of feeding and front may still list sleep. Behind then removes
  // sleep while front adds tooth, so a page that wrote back its whole earlier list would revive
  // sleep or drop tooth.
  await behind.followOtherPages()
  behind.settleItem(sleep)
  front.enqueueItem(tooth)
  await Promise.all([behind.queueKept(), front.queueKept()])
  for (const page of [front, await openPage()]) expect(idsIn(page.readQueue())).toEqual(['feeding', 'tooth'])
})

test('a sign-out knows of what another page has written a moment ago', async () => {
  const [other, leaving] = [await openPage(), await openPage()]
  // The module cache still belongs to the page opened last, so these functions look at the queue
  // of leaving, not of other.
  const { findLost, isAnythingQueued } = await import('./occasions')
  const heard = localStorage
  // The other page writes into a different page storage, which is swapped out again before
  // findLost. The entry can then reach the leaving page through the database alone.
  vi.stubGlobal('localStorage', new TestStorage())
  other.enqueueItem(sleep)
  await other.queueKept()
  vi.stubGlobal('localStorage', heard)
  await findLost()
  expect([isAnythingQueued(), idsIn(leaving.readQueue())]).toEqual([true, ['sleep']])
})

test('what two pages say of one thing at the same time counts both, and each can be taken back', async () => {
  const [behind, front] = [await openPage(), await openPage()]
  const edit = (body: Record<string, string>) => ({ id: 'e', method: 'PATCH', path: '/sleeps/s', body })
  const end = edit({ endedAt: 'now' })
  // Both edits carry the id e, and neither page has heard of the other's. They must end up as two
  // items instead of one replacing the other, so that taking back endedAt leaves the note
  // untouched.
  behind.upsertItem(edit({ note: 'calm' }), undefined)
  front.upsertItem(end, undefined)
  await Promise.all([behind.queueKept(), front.queueKept()])
  const said = () => front.readQueue().map(({ body }) => body)
  expect(said()).toEqual([{ note: 'calm' }, { endedAt: 'now' }])
  front.unqueueItem(end, undefined, 'refused')
  expect(said()).toEqual([{ note: 'calm' }])
})

test('a browser has room for an entry, though each of two pages has let in a large photo', async () => {
  const pages = [await openPage(), await openPage()]
  const photo = 'x'.repeat(900_000)
  for (const [index, page] of pages.entries()) {
    page.enqueueItem({ id: `photo ${index}`, path: '/feedback', body: { photo } })
  }
  await Promise.all(pages.map(({ queueKept }) => queueKept()))
  const [page] = pages
  // A third photo would bring the total to 2,700,000 characters and is turned down, while a short
  // text still passes.
  expect([page?.canWait({ photo }), page?.canWait({ text: 'Bath' })]).toEqual([false, true])
})

test.each<[how: string, send: (page: Awaited<ReturnType<typeof openPage>>) => void]>([
  ['begun to send it', (page) => page.markItem(sleep, { sent: true })],
  ['just sent it', (page) => page.settleItem(sleep)],
])('an entry is deleted with the service, too, when another page has %s', async (_, send) => {
  const [behind, front] = [await openPage(), await openPage()]
  behind.enqueueItem(sleep)
  await behind.queueKept()
  // Front learns of the entry while it is still unsent, and hears nothing of what behind does
  // next.
  await front.followOtherPages()
  send(behind)
  const deletion = { id: 'deletion', method: 'DELETE', path: '/sleeps/sleep' }
  // The first answer rests on front's outdated view: the entry seems unsent, so it vanishes and no
  // deletion is queued. Once the change is applied to the newer queue in the database, the sending
  // shows and the deletion waits after all. That is why isOnItsWay is a function to be asked
  // again.
  const { isOnItsWay } = front.takeUnsent([sleep.id], deletion)
  expect([isOnItsWay(), front.readQueue()]).toEqual([false, []])
  await front.queueKept()
  expect([isOnItsWay(), front.readQueue()]).toEqual([true, [deletion]])
})

// The higher revision wins: page storage at 5 beats a database at 4 but loses to one at 6. A bare
// list has no revision to compare, so both queues are joined, the stored one first.
test.each<[where: string, page: { rev: number; q: unknown[] }, stored: Stored, waiting: string[]]>([
  ['older build', { rev: 5, q: [feeding] }, { rev: 4, q: [sleep], shelf: {}, at: {} }, ['feeding']],
  ['database', { rev: 5, q: [feeding] }, { rev: 6, q: [sleep] }, ['sleep']],
  ['oldest build', { rev: 5, q: [feeding] }, [sleep], ['sleep', 'feeding']],
])('a start takes what the %s has written last', async (_, { rev, q }, stored, waiting) => {
  localStorage.setItem('nuvika:queue', JSON.stringify(q))
  localStorage.setItem('nuvika:queue.rev', String(rev))
  database.stored = stored
  expect(idsIn((await openPage()).readQueue())).toEqual(waiting)
  // A second start must come to the same result, so the first one may neither double entries nor
  // lose them while settling the two copies.
  expect(idsIn((await openPage()).readQueue())).toEqual(waiting)
})

test('a page whose storage was emptied brings back what waits, and fetches the diary anew', async () => {
  database.stored = { rev: 3, q: [sleep] }
  const { isSyncRedoSet, readQueue } = await openPage()
  // Something may have been refused before: the note of it is gone, its entry still shown.
  expect([idsIn(readQueue()), isSyncRedoSet()]).toEqual([['sleep'], true])
})

test('the last tap counts, though the page was closed at once or has no database', async () => {
  const closed = await openPage()
  database.isAnswering = false
  closed.enqueueItem(sleep)
  // Lets the write reach the database while that is still silent. Without this turn the call could
  // come after the flag is set back, and the closed page would have saved its entry normally.
  await new Promise((resolve) => setTimeout(resolve))
  Object.assign(database, { isAnswering: true, isOpen: false })
  const alone = await openPage()
  alone.enqueueItem(feeding)
  await alone.queueKept()
  database.isOpen = true
  expect(idsIn((await openPage()).readQueue())).toEqual(['sleep', 'feeding'])
})

test('the last tap in a closed page counts for one that is open already, and what it left half written doesn’t', async () => {
  const [open, closed] = [await openPage(), await openPage()]
  open.enqueueItem(feeding)
  await open.queueKept()
  await closed.followOtherPages()
  database.isAnswering = false
  closed.enqueueItem(sleep)
  await new Promise((resolve) => setTimeout(resolve))
  database.isAnswering = true
  // Empties the list but leaves the other keys of page storage alone, as if the closed page had
  // stopped between two writes. The empty list must not count as a removal of feeding.
  localStorage.setItem('nuvika:queue', '[]')
  // The sender fails, so nothing leaves the queue, and the drain only makes the open page catch
  // up.
  await open.startDrain(() => Promise.reject(new Error('No line')))
  expect(idsIn(open.readQueue())).toEqual(['feeding', 'sleep'])
  expect(idsIn(JSON.parse(localStorage.getItem('nuvika:queue') ?? ''))).toEqual(['feeding', 'sleep'])
})

test('what an open page may still take back is not taken for a last tap', async () => {
  const held = new Set<string>()
  const request = async (name: string, ...told: [object, Job] | [Job]) => {
    const job = told.at(-1) as Job
    if (told.length > 1) return job(held.has(name) ? null : {})
    held.add(name)
    return Promise.resolve(job({})).finally(() => held.delete(name))
  }
  vi.stubGlobal('navigator', { locks: { request } })
  const [open, other] = [await openPage(), await openPage()]
  database.isAnswering = false
  open.enqueueItem(sleep)
  await new Promise((resolve) => setTimeout(resolve))
  database.isAnswering = true
  await other.followOtherPages()
  // A missing key reads as null, which expect.anything() doesn't match, so this also checks that
  // the note of the open page is still there.
  expect([other.readQueue(), localStorage.getItem('nuvika:queue.open')]).toEqual([[], expect.anything()])
})

test('a start knows that a full browser may have sent what it could not mark', async () => {
  const page = await openPage()
  page.enqueueItem(sleep)
  await page.queueKept()
  const isUnsent = async () => (await openPage()).readQueue().map(page.isUnsent)
  expect(await isUnsent()).toEqual([true])
  database.isOpen = false
  const full = fillBrowser()
  // Neither place can take the mark now: the database fails and page storage refuses writes. The
  // next start must then no longer claim that the entry is unsent.
  page.markItem(sleep, { sent: true })
  await page.marksKept()
  full.mockRestore()
  database.isOpen = true
  expect(await isUnsent()).toEqual([false])
})

test('the next start finds nothing of what a full browser has refused', async () => {
  const page = await openPage()
  database.isOpen = false
  // The list itself can be written, but no other key can, and the database fails too. Since
  // queueKept has reported the failure, the next start must not pick up that lone list.
  const full = fillBrowser('nuvika:queue')
  page.enqueueItem(sleep)
  await expect(page.queueKept()).rejects.toThrow('No database')
  full.mockRestore()
  database.isOpen = true
  expect((await openPage()).readQueue()).toEqual([])
})

test('the next start has what a full browser could not delete', async () => {
  const page = await openPage()
  page.enqueueItem(sleep)
  await page.queueKept()
  database.isOpen = false
  const { putBack } = page.takeUnsent([sleep.id], { id: 'deletion', method: 'DELETE', path: '/sleeps/sleep' })
  // Storage fills up after takeUnsent and before the wait, so writes from here on are refused,
  // including any that putBack makes.
  const full = fillBrowser()
  await expect(page.queueKept()).rejects.toThrow('No database')
  putBack()
  full.mockRestore()
  expect(idsIn((await openPage()).readQueue())).toEqual(['sleep'])
})

test('what only the database had room for stays when that fails in its turn', async () => {
  const page = await openPage()
  const full = fillBrowser()
  page.enqueueItem(sleep)
  await page.queueKept()
  full.mockRestore()
  // The two places swap roles: sleep is in the database alone, and feeding can go to page storage
  // alone. One working place is enough for queueKept, but what is written there must include
  // sleep.
  database.isOpen = false
  page.enqueueItem(feeding)
  await page.queueKept()
  database.isOpen = true
  expect(idsIn((await openPage()).readQueue())).toEqual(['sleep', 'feeding'])
})

test('a deletion waits on, while the diary moves, until there is room to tell the other account of it', async () => {
  localStorage.setItem('nuvika.merging', 'token')
  const page = await openPage()
  page.enqueueItem({ id: 'deletion', method: 'DELETE', path: '/sleeps/sleep' })
  await page.queueKept()
  const full = fillBrowser()
  // The sender would succeed, yet the deletion has to stay, because the note under
  // nuvika:queue.late can't be written. The second drain has room for it and empties the queue.
  await page.startDrain(async () => {})
  expect(idsIn(page.readQueue())).toEqual(['deletion'])
  full.mockRestore()
  await page.startDrain(async () => {})
  expect([page.readQueue(), localStorage.getItem('nuvika:queue.late')]).toEqual([[], expect.anything()])
})

test('an entry stays when page storage was ahead of the database, and by more than this page had heard', async () => {
  // Writes page storage directly, as another page would, and leaves the database at revision 5.
  const tell = (rev: number, ...q: unknown[]) => {
    localStorage.setItem('nuvika:queue', JSON.stringify(q))
    localStorage.setItem('nuvika:queue.rev', String(rev))
  }
  tell(5, sleep, tooth)
  database.stored = { rev: 5, q: [sleep, tooth], shelf: {}, at: {} }
  const page = await openPage()
  tell(7, sleep, tooth)
  page.enqueueItem(feeding)
  // Revision 9 arrives while the page is busy keeping feeding, and it no longer has sleep. The
  // page must accept that removal and still keep its own entry, hence tooth and feeding.
  setTimeout(() => tell(9, tooth), 10)
  await page.queueKept()
  await page.followOtherPages()
  expect(idsIn(page.readQueue())).toEqual(['tooth', 'feeding'])
})

test('what another page has left of an older queue in page storage takes nothing away', async () => {
  const page = await openPage()
  page.enqueueItem(sleep)
  await page.queueKept()
  // Only the list is replaced, and its revision stays. With the database failing next, the page
  // has to write sleep again along with feeding instead of building on the empty list.
  localStorage.setItem('nuvika:queue', '[]')
  database.isOpen = false
  page.enqueueItem(feeding)
  await page.queueKept()
  database.isOpen = true
  expect(idsIn((await openPage()).readQueue())).toEqual(['sleep', 'feeding'])
})

test('what was sent from a full browser is noted as soon as there is room, though nothing else waits', async () => {
  const page = await openPage()
  page.enqueueItem(sleep)
  await page.queueKept()
  database.isOpen = false
  const full = fillBrowser()
  await page.startDrain(async () => {})
  await expect(page.queueKept()).rejects.toThrow('No database')
  full.mockRestore()
  database.isOpen = true
  // Nothing is left to send in this page, but the removal of sleep is still unsaved. This drain
  // has to save it, or the next start would bring back an entry already sent.
  await page.startDrain(async () => {})
  expect((await openPage()).readQueue()).toEqual([])
})

test('an entry stays, though a page that was closed has left a newer queue that nobody had heard of', async () => {
  const [closed, open] = [await openPage(), await openPage()]
  closed.enqueueItem(sleep)
  await closed.queueKept()
  await open.followOtherPages()
  const heard = { ...localStorage }
  database.isOpen = false
  closed.markItem(sleep, { sent: true })
  closed.settleItem(sleep)
  await closed.queueKept()
  const left = localStorage
  // The open page goes on with page storage as it was before the closed page's last changes, which
  // are in neither this copy nor the database.
  vi.stubGlobal('localStorage', Object.assign(new TestStorage(), heard))
  database.isOpen = true
  open.enqueueItem(feeding)
  await open.queueKept()
  vi.stubGlobal('localStorage', left)
  await open.followOtherPages()
  // Asks for feeding alone: whether sleep is still listed after two queues grew apart is left open
  // here.
  expect(idsIn(open.readQueue())).toContain('feeding')
})
