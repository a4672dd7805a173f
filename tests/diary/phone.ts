/** One of the phones that keep a diary together. It outlives its pages, which may be killed at any moment. */

import { HOUR_MS } from '../../client/core/platform/spans'
import { deviceParts } from '../phone/deviceParts'
import { type Chance, chanceOf } from '../queue/chance'
import type { Device, Shell } from '../queue/frame'
import { type Deed, nextDeed, type Scene } from './deeds'
import type { DiaryPage } from './family'
import type { Hardship } from './hardships'
import { moodyShell } from './moodyShell'

const DEEDS_A_TURN = 8
const LIFE_MS = 150
const LOOKS_MAX = 50
const LOOK_AGAIN_MS = 100
/** Longer than the app waits for the phone's own store. */
const LATE_STORE_MS = 5_000
/** Nothing more can wait beside so much: the phone could not read it again. */
const MOST_WAITING_BYTES = 1_300_000
const YEAR_MS = 365 * 24 * HOUR_MS
/** How wrong a phone's clock can be. */
const CLOCKS = [0, 0, 0, 8 * HOUR_MS, -30 * HOUR_MS, YEAR_MS, -YEAR_MS]

type Trouble = 'wrong clock' | 'ill store' | 'no profile' | 'moving diary' | 'much to send'

export type Done = Deed & {
  /** The app said so. */
  isSafe: boolean
  error?: string
  /** Somebody had the app open twice. */
  isBeside: boolean
  /** The page that it was written in, and when it was begun and answered, in steps of this phone. */
  on: number
  begun: number
  answered?: number
  /** What the app could not help. */
  troubles: Trouble[]
  /** The mother wrote it in another diary, which has come along into this one since. */
  isApart?: boolean
}

export type Owner = {
  device: Device
  /** The account of its family, and of another one that borrows the phone. */
  account: string
  guest: string
  /** The account that the family would like back. */
  former?: string
  /** The child that is written about, by the account. */
  babies: Record<string, string>
  mayAddChild: boolean
  /** Begins all ids that are made here. */
  number: number
  seed: number
  hardships: readonly Hardship[]
}

/** Where the pages of a phone run, and how it looks at what they keep: a browser, or one that is pretended. */
export type Stage = {
  /** The right time. */
  now: () => number
  /** For whoever wants to know how the evening went. */
  tell: (what: string) => void
  openPage: (
    device: Device,
    shell: Shell | undefined,
    aheadMs: () => number,
  ) => Promise<{ family: DiaryPage; close: () => void }>
  pause: (ms: number) => Promise<void>
  setOnline: (isOnline: boolean) => void
  /** Nothing more fits into what the page keeps. */
  setFull: (isFull: boolean) => void
  /** Asks whoever directs the evening. */
  ask: (question: string) => Promise<string>
  forgetDatabase: (name: string) => Promise<unknown>
  /** The page's storage, and the queue's second copy beside it. */
  forgetPage: () => Promise<void>
  forgetPageStorage: () => void
  pageStorage: () => Record<string, string>
  /** Whether the shell's store took everything; a page that had to open without it keeps the rest until later. */
  isAllInShell: () => boolean
  /** Whether the page's second copy of the queue is as new as the first. */
  hasWholeCopy: () => Promise<boolean>
}

type Page = { number: number; family: DiaryPage; isOpen: boolean; kill: () => void }

const GUEST = 'Written by a guest'

export type DiaryPhone = ReturnType<typeof createPhone>

export function createPhone(stage: Stage, owner: Owner) {
  const isHard = (...names: Hardship[]) => names.some((name) => owner.hardships.includes(name))
  const disk = { free: Number.POSITIVE_INFINITY }
  const parts = owner.device === 'web' ? undefined : deviceParts(owner.device, () => {}, disk)
  const store = { isFull: false, isIll: false, isLocked: false, lateMs: 0 }
  const shell = parts && moodyShell(parts, store, chanceOf(owner.seed), stage.pause)
  /** What the shell refuses lives in the page's storage until the next start: then that must not be lost as well. */
  const isForgetful = isHard('wipes') && !isHard('ill store', 'locked store', 'full disk')

  /** The account that the phone's own family has open. */
  let home = owner.account
  let page: Page | undefined
  let aheadMs = 0
  /** Somebody changes the plan of medicines. */
  let planning: { on: Page; isOver: Promise<void>; end: () => void } | undefined
  const deeds: Done[] = []
  let steps = 0
  const poured: Scene['poured'] = new Map()

  async function openPage(account = home): Promise<Page> {
    stage.tell(`opens ${owner.device} by a clock ${aheadMs / HOUR_MS} h ahead`)
    const { family, close } = await stage.openPage(owner.device, shell, () => aheadMs)
    const opened: Page = {
      number: ++steps,
      family,
      isOpen: true,
      kill() {
        opened.isOpen = false
        if (account !== owner.guest) home = family.account() ?? home
        if (planning?.on === opened) planning.end()
        stage.tell('is closed')
        close()
      },
    }
    await family.open(() => stage.ask(`/session?of=${account}`))
    return opened
  }

  async function currentPage(): Promise<Page> {
    if (!page?.isOpen) page = await openPage()
    return page
  }

  let ids = 0
  const newId = () => `00000000-0000-4000-8000-${owner.number}${String(++ids).padStart(11, '0')}`
  let numbers = 3
  const newNumber = () => 2 * ++numbers + owner.number
  /** Three children are the most that a family can have. */
  const child: Scene['child'] = { isWelcome: owner.mayAddChild }

  /** Writes for a while, and perhaps loses the page over it. */
  async function live(seed: number) {
    const chance = chanceOf(seed)
    if (!page?.isOpen) await suffer(chance)
    const first = await currentPage()
    store.isIll = isHard('ill store')
    if (isHard('full disk') && chance.is(0.3)) fill(0)
    const second = isHard('tabs') && owner.device === 'web' && chance.is(0.5) ? await openPage() : undefined
    for (let left = chance.below(DEEDS_A_TURN); left >= 0; left--) {
      const on = second && chance.is(0.5) ? second : first
      const writing = isAway(on) && chance.is(0.15) ? goBack(on) : write(on, chance, second !== undefined)
      if (left > 0 && chance.is(0.6)) await writing
      if (isHard('flight') && chance.is(0.2)) stage.setOnline(chance.is(0.5))
      // Somebody takes the phone into the hand.
      if (chance.is(0.3)) store.isLocked = false
    }
    await stage.pause(chance.below(LIFE_MS))
    stage.setOnline(true)
    fill(Number.POSITIVE_INFINITY)
    second?.kill()
    if (isHard('guests') && chance.is(0.2)) await lend(first)
    else if (chance.is(0.6)) first.kill()
  }

  async function write(on: Page, chance: Chance, isBeside: boolean) {
    const { photograph, rows, write } = on.family
    const account = on.family.account() ?? home
    const babyId = owner.babies[account] ?? ''
    let planned = () => {}
    const plans: Scene['plans'] = async (path) => {
      // The plan shows the last change before anybody makes another.
      while (planning) await planning.isOver
      // Nobody ends what a closed page has begun.
      if (on.isOpen) planned = beginPlanning(on)
      return on.family.plans(path)
    }
    const ofDiary = { rows, plans, photograph, babyId, account, child, poured }
    const isLarge = isHard('large writes')
    const scene = { chance, now: stage.now, newId, newNumber, isLarge, ...ofDiary }
    // Without a line or a disk there may be no photo to write about.
    const deed = await nextDeed(scene).catch(() => undefined)
    if (!deed) return planned()
    const when = { on: on.number, begun: ++steps, isBeside }
    const done: Done = { ...deed, ...when, isApart: isAway(on), isSafe: false, troubles: troublesOf(on) }
    deeds.push(done)
    const { method, path, body } = deed
    stage.tell(`writes ${method} ${path} ${JSON.stringify(body)}`)
    try {
      if (deed.photoBytes === undefined) await write(path, { method, body })
      else await on.family.say(deed.id, String(body?.text), deed.photoBytes)
      done.isSafe = on.isOpen
      stage.tell(`${done.isSafe ? 'has kept' : 'died over'} ${method} ${path} ${deed.id}`)
      if (path === '/babies') child.id = deed.id
      if (deed.medicine) await untilShown(deed.medicine, on)
    } catch (error) {
      // Who signs out over a write has been told what that means.
      if (!on.isOpen) return
      done.error = String(error)
      done.troubles.push(...troublesOf(on))
      stage.tell(`refuses ${method} ${path} ${deed.id}: ${error} ${Object(error).cause ?? ''}`)
    } finally {
      done.answered = ++steps
      planned()
    }
  }

  function troublesOf({ family }: Page): Trouble[] {
    const isIll = store.isFull || store.isIll || store.isLocked || store.lateMs > 0
    return [
      ...(aheadMs === 0 ? [] : (['wrong clock'] as const)),
      ...(isIll ? (['ill store'] as const) : []),
      ...(family.hasProfile() ? [] : (['no profile'] as const)),
      ...(family.isMoving() ? (['moving diary'] as const) : []),
      ...(family.waitingBytes() > MOST_WAITING_BYTES ? (['much to send'] as const) : []),
    ]
  }

  /** The app doesn't wait for a slow store; nobody changes a plan again before the last change is to be seen. */
  async function untilShown(medicine: string, { family }: Page) {
    for (let tries = 0; tries < LOOKS_MAX; tries++) {
      const shown = [await family.plans('/med-plans'), await family.plans('/formula-plans')]
      if (JSON.stringify(shown).includes(medicine)) return
      await stage.pause(LOOK_AGAIN_MS)
    }
  }

  /** Whether the family has yet to get its earlier diary back. */
  const isAway = ({ family }: Page) => owner.former !== undefined && family.account() !== owner.former

  async function goBack({ family }: Page) {
    try {
      await family.goBack(await stage.ask(`/way-back?of=${family.account()}&to=${owner.former}`))
    } catch {
      // The line is as bad for this as for all else: later.
    }
  }

  function beginPlanning(on: Page) {
    let tell = () => {}
    const isOver = new Promise<void>((resolve) => {
      tell = resolve
    })
    const own = {
      on,
      isOver,
      end() {
        if (planning === own) planning = undefined
        tell()
      },
    }
    planning = own
    return own.end
  }

  function fill(free: number) {
    disk.free = free
    store.isFull = free === 0
    if (isHard('full disk')) stage.tell(store.isFull ? 'is full' : 'has room')
    stage.setFull(free === 0)
  }

  /** What happens to a phone while the app is closed. */
  async function suffer(chance: Chance) {
    if (isHard('clocks') && chance.is(0.6)) aheadMs = chance.pick(CLOCKS)
    store.isLocked = isHard('locked store') && chance.is(0.3)
    store.lateMs = isHard('locked store') && chance.is(0.2) ? LATE_STORE_MS : 0
    if (isHard('lost diary') && chance.is(0.4)) {
      stage.tell('loses the diary')
      await stage.forgetDatabase('nuvika')
    }
    if (!isForgetful || !chance.is(0.4)) return
    stage.tell('loses what its page keeps')
    if (shell && stage.isAllInShell()) {
      await stage.forgetPage()
      await stage.forgetDatabase('nuvika')
    } else if (!shell && (await stage.hasWholeCopy())) stage.forgetPageStorage()
  }

  /** Signs out for another family, if the app lets it, and gets the phone back. */
  async function lend(own: Page) {
    // Nobody writes while the app signs out.
    own.isOpen = false
    const isOut = await own.family.signOut()
    own.kill()
    if (!isOut) return
    const guest = await openPage(owner.guest)
    await guest.family.write('/moments', { body: { id: newId(), text: GUEST } }).catch(() => {})
    await guest.family.signOut(true)
    guest.kill()
  }

  return {
    live,
    async settle() {
      Object.assign(store, { isIll: false, isLocked: false, lateMs: 0 })
      const page = await currentPage()
      if (isAway(page)) await goBack(page)
      if (await page.family.settle()) return !isAway(page)
      // What was refused is tried again hours later.
      aheadMs += 7 * HOUR_MS
      return false
    },
    async end() {
      const last = await currentPage()
      const contents = await last.family.contents()
      last.kill()
      const account = home
      // The phone notes by their ids which accounts it must not offer again.
      const { 'nuvika.left': _, ...page } = stage.pageStorage()
      const places = Object.entries({ ...contents.rows, ...contents.meta, ...page })
      const ofGuest = [owner.guest, GUEST].flatMap((word) =>
        places.flatMap(([name, value]) =>
          JSON.stringify(value ?? '').includes(word) ? `${word} in ${name}` : [],
        ),
      )
      return { ...contents, account, deeds, ofGuest }
    },
  }
}
