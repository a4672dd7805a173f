/*
 * These tests drive the device's copy of a family's diary in a real browser, against a service
 * running in the test's own process. The page offers window.mirror, through which a test signs in,
 * reads, writes and syncs, while the other parent's entries are put straight into the service.
 * Faults and held-back answers bring about the awkward orders of events: lost replies, broken
 * syncs, refused writes, late lists. Service and browser are shared by the tests, so each opens
 * its own account and browser context, and resets the faults it has set.
 */
import type { BrowserContext, Page, Route } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { quietly } from '../client/core/platform/jobs'
import type { Kind } from '../client/core/storage/diary'
import { createService } from '../service/service'
import { openOwnPage } from './ownPage'
import { createPhone } from './phone/phone'

const service = createService()
const { url, browser, close } = await openOwnPage('mirror', service)
afterAll(close)

const AT = '2026-03-01T20:00:00.000Z'
/**
 * Times are counted from AT, so minutesLater(30) gives 2026-03-01T20:30:00.000Z.
 */
const minutesLater = (minutes: number) => new Date(Date.parse(AT) + minutes * 60_000).toISOString()

/** An account with one child, and the ways in which another phone of the family writes in its diary. */
function openAccount(name: string) {
  const { id, token } = service.familyApp.openAccount({ children: [{ name }] })
  const diary = service.familyApp.diary(id)
  const babyId = service.familyApp.childrenOf(id)[0]?.id ?? ''
  return {
    id,
    token,
    babyId,
    diary,
    // To correct an entry, the tests put the whole row again under the same id, not just the
    // changed field.
    enter: (kind: Kind, row: { id: string; [field: string]: unknown }) =>
      diary.put(kind, { babyId, ...row }, 'the other parent'),
  }
}

async function openPage(context: BrowserContext): Promise<Page> {
  const page = await context.newPage()
  await page.goto(url)
  return page
}

/**
 * A context has storage of its own, so it stands for one device. Two pages opened in the same
 * context are two tabs of it.
 */
const newDevice = async () => browser.newContext()
const signIn = (page: Page, { token }: { token: string }) =>
  page.evaluate((known) => window.mirror.signIn(known), token)

/** A new device of the family. */
async function openDevice(account: { token: string }) {
  const context = await newDevice()
  const page = await openPage(context)
  await signIn(page, account)
  return { context, page }
}

/**
 * Looks at the copy as it is, without asking for a sync; pulledRows asks for one first.
 */
const idsOf = async (page: Page, kind: Kind) =>
  (await page.evaluate((store) => window.mirror.rows(store), kind)).map(({ id }) => id)

const AWAKE = { endedAt: minutesLater(40), wake: true }
/**
 * evaluate takes a single argument, so path and body go in as one tuple, and "as const" keeps
 * their types apart.
 */
const wakeUp = (page: Page, sleep: string) =>
  page.evaluate(([path, body]) => window.mirror.write(path, { method: 'PATCH', body }), [
    `/sleeps/${sleep}`,
    AWAKE,
  ] as const)

/** Asked again and again: a sync that is under way already may have missed the latest. */
async function pulledRows(page: Page, kind: Kind) {
  // Rows are read only after pull has resolved. The repeating is left to the caller, through
  // expect.poll.
  await page.evaluate(() => window.mirror.pull())
  return page.evaluate((store) => window.mirror.rows(store), kind)
}

/** Keeps the next answer at each path on its way until it may go on. */
async function holdBack(page: Page, ...paths: string[]) {
  // Replaced at once by the resolver below, since the function given to a Promise runs
  // immediately. One call of go releases all the paths together.
  let go = () => {}
  const released = new Promise<void>((resolve) => {
    go = resolve
  })
  const watching: Promise<unknown>[] = []
  const holdOne = (path: string) =>
    new Promise<void>((answered) => {
      const hold = async (route: Route) => {
        // The service is asked before the wait, so the held answer shows its state at that moment,
        // however much changes until go. For a write, this means the service has already carried
        // it out.
        const response = await route.fetch()
        answered()
        await released
        // On a busy machine the page may have given up on it.
        await quietly(() => route.fulfill({ response }))
      }
      // Only the exact path counts, whatever its query, so "/sleeps" leaves "/sleeps/nap" alone.
      // Only one request is held; later ones to the same path pass.
      watching.push(page.route((url) => url.pathname === `/api${path}`, hold, { times: 1 }))
    })
  const asked = Promise.all(paths.map(holdOne))
  // The map above has already filled the list. Waiting for it makes sure that the routes are in
  // place before the caller sets off a request.
  await Promise.all(watching)
  return { asked: () => asked, go }
}

it('opens the diary without a connection, with what the other parent wrote', async () => {
  const account = openAccount('Mira')
  account.enter('sleeps', { id: 'nap', startedAt: AT, endedAt: minutesLater(30) })
  const { context, page } = await openDevice(account)
  await expect.poll(() => idsOf(page, 'sleeps')).toEqual(['nap'])

  account.enter('sleeps', { id: 'night', startedAt: minutesLater(60), endedAt: null })
  account.diary.remove('sleeps', 'nap', 'the other parent')
  // toMatchObject wants exactly as many rows as are named, so this also shows that the deleted nap
  // has gone.
  await expect.poll(() => pulledRows(page, 'sleeps')).toMatchObject([{ id: 'night' }])

  service.faults.set({ kind: 'drop', path: '/' })
  // Reloading empties the page's memory while the service drops requests, so both answers have to
  // come from what the device has stored.
  await page.reload()
  expect(await page.evaluate(() => window.mirror.read('/sleeps'))).toMatchObject([{ id: 'night' }])
  expect(await page.evaluate(() => window.mirror.read('/me'))).toMatchObject({ babies: [{ name: 'Mira' }] })
  service.faults.reset()
  await context.close()
})

it('leaves nothing of a family that signs out in the middle of a sync', async () => {
  const [first, second] = [openAccount('Boris'), openAccount('Clara')]
  first.enter('diapers', { id: 'boris-diaper', at: AT })
  first.enter('notes', { id: 'boris-note', text: 'Boris sleeps', createdAt: AT })
  const context = await newDevice()
  const page = await openPage(context)
  const letNews = await holdBack(page, '/sync')
  await signIn(page, first)
  await letNews.asked()
  const letLists = await holdBack(page, '/notes', '/health/meds', '/diapers', '/me')
  // Not awaited here: these reads can't end before letLists.go(), which comes only after the
  // family has changed.
  const late = ['/notes', '/health/meds', '/diapers', '/me'].map((path) =>
    page.evaluate((asked) => window.mirror.read(asked, { fresh: true }), path),
  )
  // Now the service has answered all four with data of the first family, and these answers are
  // still on their way when it signs out.
  await letLists.asked()
  await page.evaluate(() => window.mirror.signOut())
  await signIn(page, second)
  await expect.poll(() => page.evaluate(() => window.mirror.everything())).toContain('Clara')

  // A further sync of the second family is caught before the old answers are let go. Once it has
  // been asked for, the late answers have had their chance to be written.
  const letNext = await holdBack(page, '/sync')
  letNews.go()
  letLists.go()
  // The late reads must resolve, not reject, even though their family has left.
  await Promise.all(late)
  await letNext.asked()
  const kept = await page.evaluate(() => window.mirror.everything())
  // Lower case catches both the name "Boris" and ids such as "boris-diaper".
  expect(kept.toLowerCase()).not.toContain('boris')
  expect(kept).not.toContain(first.token)
  letNext.go()
  await expect.poll(() => page.evaluate(() => window.mirror.holds('/diapers'))).toEqual([])
  await context.close()
})

it('goes on where another open page was closed in the middle of the first sync', async () => {
  const account = openAccount('Dina')
  for (let index = 0; index < 650; index++) account.enter('diapers', { id: `d${index}`, at: AT })
  const context = await newDevice()
  const [one, other] = [await openPage(context), await openPage(context)]
  // Slowing each answer leaves time to close the first page when some rows have been stored but
  // not all.
  service.faults.set({ kind: 'slow', ms: 300, path: '/sync' })
  await signIn(one, account)
  await expect.poll(async () => (await idsOf(one, 'diapers')).length).toBeGreaterThan(0)
  await other.reload()
  await one.close()
  service.faults.reset()
  // The 650 rows below are counted once, without polling. So holds may give a list only when the
  // first sync is complete, even if 200 rows were there long before.
  await expect.poll(() => other.evaluate(() => window.mirror.holds('/diapers?limit=200'))).toHaveLength(200)
  expect(await idsOf(other, 'diapers')).toHaveLength(650)
  await context.close()
})

it('shows the newest state, whatever is slow or lost on its way', async () => {
  const account = openAccount('Emil')
  account.enter('sleeps', { id: 'nap', startedAt: AT, endedAt: null })
  const { context, page } = await openDevice(account)
  await expect.poll(() => idsOf(page, 'sleeps')).toEqual(['nap'])

  const letList = await holdBack(page, '/sleeps')
  const list = page.evaluate(() => window.mirror.read('/sleeps', { fresh: true }))
  await letList.asked()
  // The held list still says that the nap goes on. The sync brings its end first, and the older
  // answer must not undo that when it arrives.
  account.enter('sleeps', { id: 'nap', startedAt: AT, endedAt: minutesLater(50) })
  const isOver = [{ endedAt: minutesLater(50) }]
  await expect.poll(() => pulledRows(page, 'sleeps')).toMatchObject(isOver)
  letList.go()
  await list
  expect(await pulledRows(page, 'sleeps')).toMatchObject(isOver)

  // The service takes the bottle, but nobody hears of that; then the other parent corrects it.
  service.faults.set({ kind: 'lost', path: '/feedings' })
  // The id is made on the device, so the entry can be looked up in the service though no answer
  // ever came.
  const bottle = { id: crypto.randomUUID(), kind: 'bottle', at: AT, amountMl: 90 }
  await page.evaluate((body) => window.mirror.write('/feedings', { body }), bottle)
  await expect.poll(() => account.diary.get('feedings', bottle.id)).toBeDefined()
  account.enter('feedings', { ...bottle, amountMl: 120 })
  // The service already has 120, but the device's own write is unconfirmed, so its 90 stays on
  // top. Once the write has been sent again and answered, 120 shows: the repeat must not overwrite
  // the correction.
  expect(await pulledRows(page, 'feedings')).toMatchObject([{ amountMl: 90 }])
  service.faults.reset()
  await page.evaluate(() => window.mirror.sent())
  await expect.poll(() => pulledRows(page, 'feedings')).toMatchObject([{ amountMl: 120 }])

  // The same, but the other parent deletes it, and this device fetches the diary anew before it is heard again.
  service.faults.set({ kind: 'lost', path: '/diapers' })
  const diaper = { id: crypto.randomUUID(), kind: 'wet', at: AT }
  await page.evaluate((body) => window.mirror.write('/diapers', { body }), diaper)
  await expect.poll(() => account.diary.get('diapers', diaper.id)).toBeDefined()
  account.diary.remove('diapers', diaper.id, 'the other parent')
  // After this, the device fetches everything anew and finds the diaper missing, though its own
  // write is still unanswered. Sending that again must not bring the entry back.
  account.diary.reset()
  await expect.poll(() => pulledRows(page, 'diapers')).toEqual([])
  service.faults.reset()
  await page.evaluate(() => window.mirror.sent())
  expect(await pulledRows(page, 'diapers')).toEqual([])
  await context.close()
})

it('shows the other parent’s later correction, though the whole diary came faster than the answer to an earlier one', async () => {
  const account = openAccount('Nora')
  const weight = { id: 'weight', grams: 4000, at: AT }
  account.enter('weights', weight)
  const context = await newDevice()
  const page = await openPage(context)
  // The route reads this at each request, so the sync can be let through later without changing
  // the route.
  let isDown = true
  await page.route('**/sync?*', (route) => (isDown ? route.abort() : route.continue()))
  await signIn(page, account)
  const letAnswer = await holdBack(page, '/weights/weight')
  // This is awaited while the answer is held, so write has to resolve without waiting for the
  // service.
  await page.evaluate(() =>
    window.mirror.write('/weights/weight', { method: 'PATCH', body: { grams: 4100 } }),
  )
  await letAnswer.asked()
  account.enter('weights', { ...weight, grams: 4200 })
  isDown = false
  // The service went from 4000 to 4100 to 4200. The sync brings 4200, but the device keeps showing
  // its own 4100 until the answer to that write is in; then the later value must win.
  await expect.poll(() => pulledRows(page, 'weights')).toMatchObject([{ grams: 4100 }])
  letAnswer.go()
  await page.evaluate(() => window.mirror.sent())
  await expect.poll(() => pulledRows(page, 'weights')).toMatchObject([{ grams: 4200 }])
  await context.close()
})

it('goes on with the copy when the session is exchanged for another one of the same account', async () => {
  const account = openAccount('Fanny')
  account.enter('sleeps', { id: 'nap', startedAt: AT, endedAt: null })
  const { context, page } = await openDevice(account)
  await expect.poll(() => idsOf(page, 'sleeps')).toEqual(['nap'])

  service.faults.set({ kind: 'drop', path: '/' })
  await page.evaluate(
    (token) => window.mirror.signIn(token).catch(() => {}),
    service.familyApp.newToken(account.id),
  )
  expect(await page.evaluate(() => window.mirror.read('/sleeps'))).toMatchObject([{ id: 'nap' }])
  service.faults.reset()
  // Watched before the reload, or the first sync could slip by. Its "since" shows whether the copy
  // is carried on or fetched from the beginning.
  const asked = page.waitForRequest((request) => request.url().includes('/sync'))
  await page.evaluate(() => window.mirror.reload())
  expect(new URL((await asked).url()).searchParams.get('since')).not.toBe('0')
  await expect.poll(() => page.evaluate(() => window.mirror.everything())).not.toContain(account.token)
  await context.close()
})

it('takes back no more than a refused write has brought', async () => {
  const { context, page } = await openDevice(openAccount('Greta'))
  await expect.poll(() => page.evaluate(() => window.mirror.holds('/feedings'))).toEqual([])
  const [first, second] = [crypto.randomUUID(), crypto.randomUUID()]
  const begin = (id: string, startedAt: string) =>
    page.evaluate(
      (body) => window.mirror.write('/breast', { body }).catch((error: unknown) => String(error)),
      { id, side: 'l', startedAt },
    )
  await begin(first, AT)
  const end = { action: 'finish', at: minutesLater(10) }
  await page.evaluate(([id, body]) => window.mirror.write(`/breast/${id}`, { body }), [first, end] as const)
  await begin(second, minutesLater(60))
  // The first feeding is begun a second time under its old id and refused. Taking this attempt
  // back must not remove the feeding that was there before it.
  expect(await begin(first, AT)).toContain('Error')
  expect((await idsOf(page, 'feedings')).sort()).toEqual([first, second].sort())
  await context.close()
})

it('forgets a sleep that the service has refused, though its end waits to be sent', async () => {
  const { context, page } = await openDevice(openAccount('Anton'))
  await expect.poll(() => page.evaluate(() => window.mirror.holds('/sleeps'))).toEqual([])

  const id = crypto.randomUUID()
  const isOf = (path: string) => (url: URL) => url.pathname === `/api${path}`
  await page.route(isOf('/sleeps'), (route) => route.fulfill({ status: 413, json: { error: 'Too large' } }))
  // The beginning is refused for good, while the end only fails to get through and so stays in the
  // queue. The sleep must vanish already in this state.
  await page.route(isOf(`/sleeps/${id}`), (route) => route.abort())
  await page.evaluate((body) => window.mirror.write('/sleeps', { body }), { id, startedAt: AT })
  await wakeUp(page, id)
  await expect.poll(() => pulledRows(page, 'sleeps')).toEqual([])
  await page.unroute(isOf(`/sleeps/${id}`))
  // Now the waiting end can reach the service, and this too must not bring the sleep back.
  await page.evaluate(() => window.mirror.sent())
  expect(await pulledRows(page, 'sleeps')).toEqual([])
  await context.close()
})

it('forgets an entry that was refused in another tab just before that was closed', async () => {
  const { context, page } = await openDevice(openAccount('Edda'))
  await expect.poll(() => page.evaluate(() => window.mirror.holds('/diapers'))).toEqual([])
  await page.route('**/api/diapers*', (route) => route.abort())
  const diaper = { id: crypto.randomUUID(), kind: 'wet', at: AT }
  await page.evaluate((body) => window.mirror.write('/diapers', { body }), diaper)
  // Its try is over, and the queue at rest.
  await page.evaluate(() => window.mirror.sent())
  // Plays the part of the other tab: an empty queue saved on top of the present revision, and the
  // mark that asks for a new fetch. A page gets no storage event for what it writes itself, so it
  // has to notice this by reading.
  await page.evaluate(() => {
    localStorage.setItem('nuvika.sync.redo', '1')
    const on = Number(localStorage.getItem('nuvika:queue.rev'))
    localStorage.setItem('nuvika:queue.open', JSON.stringify({ by: 'the other', on, q: [], shelf: {} }))
  })
  await expect.poll(() => pulledRows(page, 'diapers'), { timeout: 10_000 }).toEqual([])
  await context.close()
})

it('ends no other sleep than the one that is meant, while the diary is still on its way', async () => {
  const account = openAccount('Lotte')
  account.enter('sleeps', { id: 'nap', startedAt: AT, endedAt: null })
  for (let day = 0; day < 250; day++) account.enter('diapers', { id: `d${day}`, at: minutesLater(day) })
  const context = await newDevice()
  const page = await openPage(context)
  const isNews = (url: URL) => url.pathname === '/api/sync'
  await page.route(isNews, (route) => route.abort())
  await page.route('**/api/sleeps*', (route) => route.abort())
  await signIn(page, account)
  const id = crypto.randomUUID()
  await page.evaluate((body) => window.mirror.write('/sleeps', { body }), { id, startedAt: minutesLater(5) })
  await page.unroute(isNews)
  // The first part of the diary, asked for with since=0, comes through and the following ones
  // fail, so the device is left with an unfinished copy.
  await page.route(isNews, (route) =>
    new URL(route.request().url()).searchParams.get('since') === '0' ? route.continue() : route.abort(),
  )
  // Just one row: the nap that is still running stands here in place of the sleep begun on this
  // device. Ending that sleep by its own id must therefore leave the nap open.
  await expect.poll(() => pulledRows(page, 'sleeps')).toMatchObject([{ id: 'nap' }])
  await wakeUp(page, id)
  expect(await pulledRows(page, 'sleeps')).toMatchObject([{ id: 'nap', endedAt: null }])
  await context.close()
})

it('ends no other sleep when the family ends its own and deletes it at once', async () => {
  const account = openAccount('Frida')
  const { context, page } = await openDevice(account)
  await expect.poll(() => page.evaluate(() => window.mirror.holds('/sleeps'))).toEqual([])
  await page.route('**/api/sleeps*', (route) => route.abort())
  const id = crypto.randomUUID()
  await page.evaluate((body) => window.mirror.write('/sleeps', { body }), { id, startedAt: AT })
  account.enter('sleeps', { id: 'nap', startedAt: minutesLater(5), endedAt: null })
  await expect.poll(() => pulledRows(page, 'sleeps')).toHaveLength(2)
  // End and deletion are handed over in one call. The rows are then read without a pull, so the
  // check sees what show itself has made of them.
  await page.evaluate(
    ([path, body]) => window.mirror.show(path, { method: 'PATCH', body }, { method: 'DELETE' }),
    [`/sleeps/${id}`, AWAKE] as const,
  )
  expect(await page.evaluate(() => window.mirror.rows('sleeps'))).toMatchObject([
    { id: 'nap', endedAt: null },
  ])
  await context.close()
})

it('shows a plan with what waits to be sent, also while the diary is fetched anew', async () => {
  const family = openAccount('Mira')
  const { context, page } = await openDevice(family)
  const plan = (...names: string[]) =>
    page.evaluate(
      ([babyId, items]) =>
        window.mirror.write(`/med-plans/${babyId}`, { method: 'PUT', body: { items, baseRev: 0, seen: [] } }),
      [family.babyId, names.map((name) => ({ name, times: ['08:00'] }))] as const,
    )
  await plan('iron')
  await page.evaluate(() => window.mirror.sent())
  await page.evaluate(() => window.mirror.pull())
  // From here on the second plan can't reach the service, which still knows only "iron". Each new
  // fetch therefore brings the older plan, and the waiting one has to stay on top.
  await context.route('**/med-plans/**', (route) => route.abort())
  await plan('iron', 'zinc')
  // The whole loop runs inside the page, so that reads fall close together in the middle of a
  // fetch; a round trip for each could miss a short gap.
  const shown = await page.evaluate(async () => {
    const plans = new Set<string>()
    for (let fetches = 0; fetches < 20; fetches++) {
      localStorage.setItem('nuvika.sync.redo', '1')
      let isOver = false
      const fetching = window.mirror.pull().finally(() => {
        isOver = true
      })
      while (!isOver) plans.add(JSON.stringify((await window.mirror.holds('/med-plans')) ?? 'not yet'))
      await fetching
    }
    // A plan with zinc is shortened to "zinc" and a gap to "not yet", while one with only iron
    // stays as its full text, so a failure tells what was seen.
    return [...plans].map((plan) => /not yet|zinc/.exec(plan)?.[0] ?? plan)
  })
  expect(shown).toEqual(['zinc'])
  await context.close()
})

it('shows the diary without a connection that broke while all of it was fetched anew', async () => {
  const account = openAccount('Jona')
  for (let day = 0; day < 450; day++) account.enter('diapers', { id: `d${day}`, at: minutesLater(day) })
  const { context, page } = await openDevice(account)
  await expect.poll(async () => (await idsOf(page, 'diapers')).length).toBe(450)

  // The other parent has deleted what is edited here, and something else.
  for (const id of ['d7', 'd8']) account.diary.remove('diapers', id, 'the other parent')
  let hasBegun = false
  let isBroken = false
  const isNews = (url: URL) => url.pathname === '/api/sync'
  await page.route(isNews, (route) => {
    if (new URL(route.request().url()).searchParams.get('since') === '0') {
      hasBegun = true
      return route.continue()
    }
    // Becomes true only when a later part fails after a fetch from zero has begun. A failed
    // ordinary sync before that doesn't count.
    isBroken = hasBegun
    return route.abort()
  })
  await page.evaluate(() => window.mirror.write('/diapers/d7', { method: 'PATCH', body: { kind: 'both' } }))
  // The app fetches the diary anew by itself, sooner or later.
  await expect
    .poll(async () => {
      await page.evaluate(() => window.mirror.pull())
      return isBroken
    })
    .toBe(true)
  service.faults.set({ kind: 'drop', path: '/' })
  // The new fetch has stopped halfway, and the list must still be there offline.
  expect(await page.evaluate(() => window.mirror.read('/diapers?limit=5'))).toHaveLength(5)
  service.faults.reset()
  await page.unroute(isNews)
  // 450 entries less the two deleted ones: the edit of d7, made here after its deletion, must not
  // revive it.
  await expect.poll(async () => (await pulledRows(page, 'diapers')).length).toBe(448)
  await context.close()
})

it('shows no more milk than there was when both parents take of one portion', async () => {
  const account = openAccount('Ida')
  const milk = { id: 'milk', amountMl: 150, place: 'fridge', status: 'stored', pumpedAt: AT }
  account.enter('stash', milk)
  const { context, page } = await openDevice(account)
  await expect.poll(() => idsOf(page, 'stash')).toEqual(['milk'])

  account.enter('stash', { ...milk, amountMl: 60 })
  // This device still believes in 150 ml and takes 100, but only 60 are left. The portion must end
  // as used with 60, not 100.
  const use = { status: 'used', amountMl: 100, closeId: crypto.randomUUID() }
  await page.evaluate((body) => window.mirror.write('/stash/milk', { method: 'PATCH', body }), use)
  await page.evaluate(() => window.mirror.sent())
  await expect.poll(() => pulledRows(page, 'stash')).toMatchObject([{ amountMl: 60, status: 'used' }])
  await context.close()
})

it('holds the whole diary on a phone whose service can’t tell what has changed', async () => {
  const account = openAccount('Hugo')
  for (let index = 0; index < 250; index++)
    account.enter('diapers', { id: `d${index}`, at: minutesLater(index) })
  const context = await newDevice()
  await createPhone('android').wrap(context)
  const page = await openPage(context)
  // Set before signing in, so that the very first sync is refused and the 250 entries have to come
  // by another way.
  service.faults.set({ kind: 'refuse', status: 404, path: '/sync' })
  await signIn(page, account)
  await expect.poll(() => page.evaluate(() => window.mirror.holds('/dashboard'))).toBeDefined()
  expect(await idsOf(page, 'diapers')).toHaveLength(250)

  // Its web view is emptied, but for the diary, where there is no network.
  service.faults.set({ kind: 'drop', path: '/' })
  // Nothing in localStorage can tell who is signed in after this, and the service is out of reach.
  // The family must still be known, and a new nap must be accepted and shown.
  await page.evaluate(() => localStorage.clear())
  await page.reload()
  await expect
    .poll(() => page.evaluate(() => window.mirror.me()))
    .toMatchObject({ babies: [{ name: 'Hugo' }] })
  const nap = { id: crypto.randomUUID(), startedAt: AT }
  await page.evaluate((body) => window.mirror.write('/sleeps', { body }), nap)
  expect(await page.evaluate(() => window.mirror.read('/sleeps'))).toMatchObject([nap])
  service.faults.reset()
  await context.close()
})
