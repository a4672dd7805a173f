/*
 * Moves diaries between accounts in a real browser and breaks the move off in as many ways as it
 * can: by killing the page, by faults of the service, by a full phone and by signing out
 * meanwhile. A test sets up accounts directly in the service, opens a page in a browser context
 * and drives it through `window.mirror`. `beMortal` runs inside that page and counts its steps, so
 * that a test can stop it after a chosen number. What the page and the service then hold is
 * compared with `apart` (nothing moved) or `joined` (all of it moved). The tests share one
 * service, so each makes its own families, and a fault that was set must be reset before the next
 * step that needs the service.
 */
import type { BrowserContext, Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import type { Fault } from '../service/faults'
import { createService } from '../service/service'
import { openOwnPage } from './ownPage'
import { createPhone, type Phone } from './phone/phone'
import { Refusal } from './phone/plugin'

const service = createService()
const { url, browser, close } = await openOwnPage('mirror', service)
afterAll(close)

/**
 * So many workers try kills side by side; they draw their step numbers from one shared counter.
 */
const AT_ONCE = 4
/** `npm run soak` tries every single step. */
const STRIDE = Number(process.env.FENWYN_STRIDE ?? 7)
const AT = '2026-03-01T20:00:00.000Z'
const ORDER = { age: 4, minutes: 5, heroes: [], mode: 'roles', reader: 'narrator-f', lang: 'en' }

/**
 * With a body this is a POST, without one a GET. The status isn't looked at, so a refusal comes
 * back as its parsed JSON.
 */
async function ask(token: string, path: string, body?: object) {
  const answer = await fetch(`${url}/api${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: body && JSON.stringify(body),
  })
  return answer.json()
}

/** A family whose diary has got lost: it has begun a new one since, and the developers write how to get it back. */
async function lostFamily() {
  // Both accounts get this same child. After the move the two must have become one: Mira and Leo,
  // not Mira twice.
  const mira = { name: 'Mira', birthDate: '2022-05-14' }
  const [former, present] = [
    service.familyApp.openAccount({ children: [mira, { name: 'Leo' }] }),
    service.familyApp.openAccount({ children: [mira] }),
  ]
  for (const [name, { id, token }] of Object.entries({ former, present })) {
    const [baby] = service.familyApp.childrenOf(id)
    const feeding = { babyId: baby?.id, at: AT, kind: 'bottle', amountMl: 90 }
    // The rows differ by id alone, since time, kind and amount are the same in both accounts.
    // Three and three must therefore give six rows after the move; anything that matched them by
    // content would show up as fewer.
    for (const count of [1, 2, 3]) {
      service.familyApp.diary(id).put('feedings', { id: `${name}${count}`, ...feeding }, id)
    }
    // Only the newer account has a book, so finding one under the former account proves that it
    // came along.
    if (name === 'present') Object.assign(baby ?? {}, { book: { first: { title: 'Our Mira' } } })
    await ask(token, '/stories', ORDER)
  }
  return { former, present, messageId: await offerWayTo(former.id, present) }
}

/** The developers write how to get an account back; answers the id of their message. */
async function offerWayTo(userId: string, { id, token }: { id: string; token: string }): Promise<string> {
  const recovery = { userId, epoch: 1, expiresAt: '2100-01-01T00:00:00Z' }
  service.developers.write({ text: 'Found it', cards: { recovery } }, id)
  // Takes the last message of the list, which has to be the one just written.
  return (await ask(token, '/messages?cards=1&recovery=1')).at(-1).id
}

/** Runs in the page before its scripts: after so many answers of the service or the device, it stops dead. */
function beMortal() {
  // A dead page gets this promise instead of an answer. It doesn't settle, so the code awaiting it
  // neither goes on nor reaches its `catch` or `finally`, just as when a process is killed.
  const never = new Promise<never>(() => {})
  let steps = 0
  // Infinity means that nothing is counted yet: loading the page and signing in cost no steps
  // until `endAfter` sets a limit.
  let last = Number.POSITIVE_INFINITY
  let tell = (_: string) => {}
  const death = new Promise<string>((resolve) => {
    tell = resolve
  })
  const isDead = () => steps >= last
  const step = () => {
    // With a limit of 7, the seventh answer raises `steps` to 7, `isDead` becomes true and that
    // very answer is withheld.
    if (last !== Number.POSITIVE_INFINITY) steps++
    if (isDead()) tell('killed')
    return isDead()
  }
  const mortal =
    <Args extends unknown[], Answer>(call: (...args: Args) => Promise<Answer>) =>
    async (...args: Args): Promise<Answer> => {
      if (isDead()) return never
      // The call is made first and its answer withheld afterwards, so the other side may have done
      // the work without the page learning of it. A call that fails throws here and isn't counted.
      const answer = await call(...args)
      return step() ? never : answer
    }
  // `fetch` has to be called on `window`, hence the `bind` before it is wrapped.
  window.fetch = mortal(window.fetch.bind(window))
  if (window.phoneCall) window.phoneCall = mortal(window.phoneCall)

  const { transaction } = IDBDatabase.prototype
  IDBDatabase.prototype.transaction = function (...args) {
    if (isDead()) throw new DOMException('Dead', 'AbortError')
    const opened = transaction.apply(this, args)
    // This listener is added before the app gets hold of the transaction, so it runs first and can
    // keep the `complete` event from the app's own listeners. The data is stored by then; only the
    // news of it is lost. Read transactions aren't counted.
    const stopDead = (event: Event) => step() && event.stopImmediatePropagation()
    if (args[1] === 'readwrite') opened.addEventListener('complete', stopDead)
    return opened
  }
  for (const name of ['setItem', 'removeItem'] as const) {
    const change: (...args: string[]) => void = Storage.prototype[name]
    Storage.prototype[name] = function (...args: string[]) {
      // Storage answers at once and has no promise to hold back, so a dead page's changes are
      // dropped silently. They don't count as steps either.
      if (!isDead()) change.apply(this, args)
    }
  }
  const life = {
    /** The page dies after so many steps from now on. */
    endAfter(count: number) {
      steps = 0
      last = count
    },
    steps: () => steps,
    death,
  }
  // Later `evaluate` calls can reach the counter only through `window`; the return value serves
  // the type declared below.
  Object.assign(window, { life })
  return life
}

declare global {
  interface Window {
    life: ReturnType<typeof beMortal>
  }
}

type Device = 'web' | 'ios' | 'android'

/**
 * The context stands for the device: its storage outlives a page, so closing one page and opening
 * another is a restart of the app.
 */
async function openDevice(device: Device) {
  const context = await browser.newContext()
  const phone = device === 'web' ? undefined : createPhone(device)
  await phone?.wrap(context)
  await context.addInitScript(beMortal)
  return { context, phone }
}

async function openPage(context: BrowserContext): Promise<Page> {
  const page = await context.newPage()
  await page.goto(url)
  return page
}

type LostFamily = Awaited<ReturnType<typeof lostFamily>>

async function openPresent(device: Device, { present }: LostFamily) {
  const { context, phone } = await openDevice(device)
  const page = await openPage(context)
  await page.evaluate((token) => window.mirror.signIn(token), present.token)
  return { context, page, phone }
}

/**
 * A killed page leaves `recover` pending for good, so the race is what brings an end: "killed"
 * from `death`, otherwise "done" or the text of the error. Without `steps` the limit is too high
 * to be reached.
 */
const recover = (page: Page, { messageId }: LostFamily, steps = Number.MAX_SAFE_INTEGER) =>
  page.evaluate(
    async ([id, last]) => {
      window.life.endAfter(last)
      const end = await Promise.race([window.mirror.recover(id), window.life.death])
      return { end, steps: window.life.steps() }
    },
    [messageId, steps] as const,
  )

/** What the family has now, on its device and with the service. */
async function found(page: Page, family: LostFamily) {
  // Pulls first, so that `here` shows what the service has told the device and not an older copy.
  await page.evaluate(() => window.mirror.pull())
  const [me, rows, isMoving] = await page.evaluate(
    async () =>
      [await window.mirror.me(), await window.mirror.rows('feedings'), window.mirror.isMoving()] as const,
  )
  // Whoever isn't in the former account counts as present, even when nobody is signed in; the
  // missing `children` then make the comparison fail.
  const account = me?.user.id === family.former.id ? 'former' : 'present'
  // Sorted, because the order of the rows says nothing about whether the move was complete.
  const idsOf = (list: { id?: unknown }[]) => list.map(({ id }) => id).sort()
  return {
    account,
    children: me?.babies.map(({ name }) => name),
    here: idsOf(rows),
    there: idsOf(service.familyApp.diary(family[account].id).all('feedings')),
    hasBook: service.familyApp.childrenOf(family[account].id).some((baby) => 'book' in baby),
    stories: (await ask(family[account].token, '/stories')).length,
    isMoving,
  }
}

const own = ['present1', 'present2', 'present3']
const all = ['former1', 'former2', 'former3', ...own]
const whole = { isMoving: false, hasBook: true }
/**
 * Nothing has moved: one child, the three rows of the newer account and its one story.
 */
const apart = { ...whole, account: 'present', children: ['Mira'], here: own, there: own, stories: 1 }
/**
 * Everything is in the former account: 3 + 3 feedings, 1 + 1 stories, and the two Miras are one
 * child.
 */
const joined = { ...whole, account: 'former', children: ['Mira', 'Leo'], here: all, there: all, stories: 2 }

/** Whatever the page was doing when it died: after the next start the family has all of it, and can write. */
async function dieAfter(steps: number, device: Device) {
  const family = await lostFamily()
  const { context, page } = await openPresent(device, family)
  const { end } = await recover(page, family, steps)
  // Closes only the page. The context stays open, with whatever was stored up to the kill, for the
  // next start.
  await page.close()
  if (end === 'killed') await startAgain(context, family)
  else expect(end).toBe('done')
  await context.close()
  return end
}

/**
 * A start after a kill may find two situations: the move hadn't taken hold, and the family is
 * where it was and taps again; or it had, and the app must finish it by itself. Both have to end
 * in `joined`.
 */
async function startAgain(context: BrowserContext, family: LostFamily) {
  const page = await openPage(context)
  // Collects requests whose address ends in `recovery` from here on. A move that had taken hold
  // must be finished without asking for one again.
  const codes: string[] = []
  page.on('request', (request) => /recovery$/.test(request.url()) && codes.push(request.url()))
  expect((await page.evaluate(() => window.mirror.me()))?.babies).not.toEqual([])
  // Written before `goOn`, while a move may still be half done. This entry too has to turn up in
  // the former account at the end.
  await page.evaluate((at) => window.mirror.write('/diapers', { body: { id: 'late', at } }), AT)
  // Must be read before `goOn`, which may finish the move and so clear the sign of it.
  const wasClaimed = await page.evaluate(() => window.mirror.isMoving())
  await page.evaluate(() => window.mirror.goOn())
  // Not claimed and yet in the former account means that the move was over before the kill, so
  // there is nothing to tap again.
  if (!wasClaimed && (await found(page, family)).account === 'present') {
    await expect.poll(() => found(page, family)).toEqual(apart)
    await tapAgain(page, family)
  } else expect(codes).toEqual([])
  await expect.poll(() => found(page, family)).toEqual(joined)
  await expect.poll(() => service.familyApp.diary(family.former.id).get('diapers', 'late')).toBeDefined()
}

async function tapAgain(page: Page, family: LostFamily) {
  expect((await recover(page, family)).end).toBe('done')
  await page.evaluate(() => window.mirror.showAccount())
}

it.for(['web', 'android'] as const)(
  'loses nothing when the app is killed at any moment of the move (%s)',
  async (device) => {
    let steps = 0
    let isOver = false
    const goOn = async () => {
      while (!isOver) {
        steps += STRIDE
        // Keeps this worker's own number, as the others raise `steps` while it waits. With a
        // stride of 7 the four begin with 7, 14, 21 and 28, and the first to be ready takes 35.
        const last = steps
        const end = await dieAfter(last, device).catch((error) => {
          throw new Error(`killed after step ${last}: ${error.message}`, { cause: error })
        })
        // "done" means that the limit lay beyond the end of the move, so larger numbers would try
        // nothing new. Workers still busy finish their run and then stop too.
        isOver ||= end === 'done'
      }
    }
    await Promise.all(Array.from({ length: AT_ONCE }, goOn))
    expect(steps).toBeGreaterThan(20)
  },
)

type Trouble = {
  begin: (on: { page: Page; phone?: Phone }) => unknown
  end?: (on: { phone?: Phone }) => unknown
  /** What the card says. */
  says: string
  device?: Device
}

/**
 * Returns a function, so the fault is set when the test calls `begin` and not when the table is
 * built.
 */
const atMerge = (fault: Omit<Fault, 'path'>) => () => service.faults.set({ ...fault, path: '/import/merge' })

const TROUBLES: Record<string, Trouble> = {
  'the line breaks': { begin: atMerge({ kind: 'drop' }), says: 'NetError' },
  'the answer gets lost': { begin: atMerge({ kind: 'lost' }), says: 'NetError' },
  'a page of something else answers': { begin: atMerge({ kind: 'html404' }), says: 'ApiError' },
  'the service refuses': { begin: atMerge({ kind: 'refuse', status: 409 }), says: 'ApiError' },
  'the phone is full': {
    begin: ({ phone }) => phone?.refuse('DiaryStorage.write', new Refusal('DISK_FULL')),
    // Resetting the faults of the service doesn't reach the phone, so its refusal needs an `end`
    // of its own.
    end: ({ phone }) => phone?.mend('DiaryStorage.write'),
    says: 'Error',
    device: 'android',
  },
}

const pump = (page: Page, id: string, amountMl: number) =>
  page.evaluate(
    ([name, ml, at]) =>
      window.mirror.write('/stash', { body: { id: name, amountMl: ml, place: 'fridge', pumpedAt: at } }),
    [id, amountMl, AT] as const,
  )

it('leaves the old diary as it was when the move fails, and moves it with the next tap', async () => {
  for (const [what, { begin, end, says, device = 'web' }] of Object.entries(TROUBLES)) {
    const family = await lostFamily()
    const { context, page, phone } = await openPresent(device, family)
    // One portion before the failed move and one after it are merged later: 80 + 50 = 130 ml in a
    // single row. This shows that older and newer entries still work together after a failure.
    await pump(page, 'morning', 80)
    await begin({ page, phone })
    expect((await recover(page, family)).end, what).toContain(says)
    service.faults.reset()
    await end?.({ phone })
    // `isMoving` is overwritten with false, so this check leaves open whether the device still
    // regards the move as unfinished; all else must be as before.
    await expect
      .poll(async () => ({ ...(await found(page, family)), isMoving: false }), { message: what })
      .toEqual(apart)
    // Changes made between the failure and the next tap must move too: a new row, and `present1`
    // with 120 instead of 90 ml.
    await page.evaluate(async (at) => {
      await window.mirror.write('/diapers', { body: { id: 'late', at } })
      await window.mirror.write('/feedings/present1', { method: 'PATCH', body: { amountMl: 120 } })
    }, AT)
    await pump(page, 'evening', 50)
    await page.evaluate(() =>
      window.mirror.write('/stash/merge', { body: { id: 'both', ids: ['morning', 'evening'] } }),
    )
    await tapAgain(page, family)
    await expect.poll(() => found(page, family), { message: what }).toEqual(joined)
    const diary = service.familyApp.diary(family.former.id)
    expect(diary.get('diapers', 'late'), what).toBeDefined()
    expect(diary.get('feedings', 'present1'), what).toMatchObject({ amountMl: 120 })
    expect(diary.all('stash'), what).toMatchObject([{ id: 'both', amountMl: 130 }])
    await context.close()
  }
})

it('moves the diary once, however often somebody taps, while another page is open', async () => {
  const family = await lostFamily()
  const { context, page } = await openPresent('web', family)
  const other = await openPage(context)
  // `me` waits for the start of the page, so the second page is ready before the taps begin.
  await other.evaluate(() => window.mirror.me())
  // Two taps on one page and one on another run together. All must end well, and `joined` allows
  // each row only once.
  const taps = [recover(page, family), recover(page, family), recover(other, family)]
  expect((await Promise.all(taps)).map(({ end }) => end)).toEqual(['done', 'done', 'done'])
  for (const each of [page, other]) {
    await each.evaluate(() => window.mirror.showAccount())
    await expect.poll(() => found(each, family)).toEqual(joined)
  }
  await context.close()
})

it('leaves nobody signed in who signs out while the diary moves', async () => {
  const family = await lostFamily()
  const { context, page } = await openPresent('web', family)
  let letMerge = () => {}
  const hasSignedOut = new Promise<void>((resolve) => {
    letMerge = resolve
  })
  // Holds the merge request back until the family has signed out, which fixes the order of two
  // things that would otherwise race.
  await page.route('**/import/merge**', async (route) => {
    await hasSignedOut
    await route.continue()
  })
  // Waiting begins before the tap; started later, it could miss the request. The move itself can't
  // be awaited yet, because its request is being held.
  const merging = page.waitForRequest(/import\/merge/)
  const moving = recover(page, family)
  await merging
  await page.evaluate(() => window.mirror.signOut())
  letMerge()
  expect((await moving).end).toContain('Error')
  await page.evaluate(() => window.mirror.showAccount())
  expect(await page.evaluate(() => window.mirror.me())).toBeNull()
  // The service must have ended the session as well: the old token no longer gets a user.
  expect(await ask(family.present.token, '/me')).not.toHaveProperty('user')
  await context.close()
})

it('moves no diary whose family is signing out', async () => {
  const family = await lostFamily()
  const { context, page } = await openPresent('web', family)
  let letGo = () => {}
  const isTried = new Promise<void>((resolve) => {
    letGo = resolve
  })
  // The reverse of the test above: here signing out is held halfway while the move is tried.
  await page.route('**/auth/logout**', async (route) => {
    await isTried
    await route.continue()
  })
  const telling = page.waitForRequest(/auth\/logout/)
  const leaving = page.evaluate(() => window.mirror.signOut())
  await telling
  const moving = recover(page, family)
  // Gives a merge up to a second to show itself. Running into the timeout is fine here, so its
  // error is swallowed, and the diary in the service decides below.
  await page.waitForRequest(/import\/merge/, { timeout: 1_000 }).catch(() => {})
  letGo()
  await Promise.all([leaving, moving])
  expect(service.familyApp.diary(family.former.id).get('feedings', 'present1')).toBeUndefined()
  await context.close()
})

it('stays where it is when the way back leads to the open account', async () => {
  const family = await lostFamily()
  const { context, page } = await openPresent('web', family)
  // The message names the very account that is open, so there is nothing to move; the tap must
  // still end with "done" and change nothing.
  const messageId = await offerWayTo(family.present.id, family.present)
  await tapAgain(page, { ...family, messageId })
  await expect.poll(() => found(page, family)).toEqual(apart)
  await context.close()
})

/** A family whose diary lived on one phone alone until now. */
async function beginLocally() {
  const { former } = await lostFamily()
  const { context } = await openDevice('android')
  const page = await openPage(context)
  const photoId = await page.evaluate(() => window.mirror.beginLocally())
  const write = (path: string, body: object) =>
    page.evaluate(([to, sent]) => window.mirror.write(to, { body: { ...sent } }), [path, body] as const)
  // Same name and birth date as the child in the former account, but another id, so the move has
  // to recognise her.
  await write('/babies', { id: BABY, name: 'Mira', birthDate: '2022-05-14', sex: 'f' })
  await write('/moments', { id: MOMENT, at: AT, photoId, note: 'The first steps' })
  return { context, page, former, photoId }
}

type LocalFamily = Awaited<ReturnType<typeof beginLocally>>
const BABY = '00000000-0000-4000-8000-00000000000b'
const MOMENT = '00000000-0000-4000-8000-00000000000c'

async function expectArrived(page: Page, { former, photoId }: LocalFamily) {
  const me = await page.evaluate(() => window.mirror.me())
  // Two children, not three: the local Mira has become the Mira of the account, beside Leo.
  expect([me?.user.id, me?.babies.length]).toEqual([former.id, 2])
  const [mira] = service.familyApp.childrenOf(former.id)
  const moment = service.familyApp.diary(former.id).get('moments', MOMENT)
  // The moment must point to the account's Mira, as the id she had on the phone is no longer hers.
  expect(moment).toMatchObject({ photoId, babyId: mira?.id })
  const headers = { Authorization: `Bearer ${former.token}` }
  expect(await (await fetch(`${url}/api/photos/${photoId}`, { headers })).text()).toBe('photo')
  expect(await page.evaluate(() => window.mirror.isMoving())).toBe(false)
}

it('brings a diary that lived on one phone into an account, also when that is cut off anywhere', async () => {
  let steps = 0
  let end = 'killed'
  while (end === 'killed') {
    // One run after another, each with a fresh family and a later kill, until a run gets through.
    steps += STRIDE
    const family = await beginLocally()
    const { context, page, former } = family
    const code = service.familyApp.transferCode(former.id)
    end = await page.evaluate(
      ([typed, last]) => {
        window.life.endAfter(last)
        return Promise.race([window.mirror.move(typed), window.life.death])
      },
      [code, steps] as const,
    )
    await page.close()
    const next = await openPage(context)
    await next.evaluate(() => window.mirror.goOn())
    const me = await next.evaluate(() => window.mirror.me())
    // Not in the account yet: then the moment must still be on the phone, and a new code must
    // bring it over.
    if (me?.user.id !== former.id) {
      expect(await next.evaluate(() => window.mirror.rows('moments')), `after ${steps}`).toHaveLength(1)
      const again = service.familyApp.transferCode(former.id)
      expect(await next.evaluate((typed) => window.mirror.move(typed), again), `after ${steps}`).toBe('done')
      await next.evaluate(() => window.mirror.showAccount())
    }
    await expectArrived(next, family)
    await context.close()
  }
  // The loop also ends on the text of an error, which this line tells from a real "done".
  expect(end).toBe('done')
})

it('has noted what it was sending, should the phone lose the diary meanwhile', async () => {
  const family = await beginLocally()
  const { context, page, former } = family
  service.faults.set({ kind: 'drop', path: '/import/merge' })
  const code = service.familyApp.transferCode(former.id)
  expect(await page.evaluate((typed) => window.mirror.move(typed), code)).toContain('NetError')
  service.faults.reset()
  // The diary is gone from the database before the move goes on, so `goOn` must finish from what
  // was noted elsewhere, photo and moment included.
  await page.evaluate(() => window.mirror.loseDiary())
  await page.evaluate(() => window.mirror.goOn())
  await expectArrived(page, family)
  await context.close()
})
