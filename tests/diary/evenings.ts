/** One of the phones that keep a diary together. It outlives its pages, which run in frames and may be killed. */

import { pause } from '../../client/core/platform/jobs'
import { HOUR_MS } from '../../client/core/platform/spans'
import { deviceParts } from '../phone/deviceParts'
import { type Chance, chanceOf } from '../queue/chance'
import { type Device, openFrame, type Shell, unreliable } from '../queue/frame'
import { forgetPage, hasWholeCopy, isAllInShell } from '../queue/pageStorage'
import { type Deed, nextDeed, type Scene } from './deeds'
import type { DiaryPage } from './family'

const DEEDS_A_TURN = 8
const LIFE_MS = 150
const LOOKS_MAX = 50
const LOOK_AGAIN_MS = 100
const YEAR_MS = 365 * 24 * HOUR_MS
/** How wrong a phone's clock can be. */
const CLOCKS = [0, 0, 0, 8 * HOUR_MS, -30 * HOUR_MS, YEAR_MS, -YEAR_MS]

/** Whether the app said that it is safe. */
export type Done = Deed & { isSafe: boolean; error?: string }

type Owner = {
  device: Device
  /** The account of its family, and of another one that borrows the phone. */
  account: string
  guest: string
  /** The account that the family would like back. */
  former?: string
  /** The child that is written about, by the account. */
  babies: Record<string, string>
  /** By how much the evening is another one than today's. */
  aheadMs: number
  /** Begins all ids that are made here. */
  number: number
  seed: number
}
type Page = { family: DiaryPage; isOpen: boolean; kill: () => void }

let owner: Owner
/** The account that the phone's own family has open. */
let home = ''
let shell: Shell | undefined
const disk = { free: Number.POSITIVE_INFINITY }
/** What the shell refuses lives in the page's storage until the next start: then that must not be lost as well. */
let isForgetful = false
let page: Page | undefined
let aheadMs = 0
/** Somebody changes the plan of medicines. */
let planning: { on: Page; isOver: Promise<void>; end: () => void } | undefined
const deeds: Done[] = []
const poured: Scene['poured'] = new Map()

async function openPage(account = home): Promise<Page> {
  const { family, close } = await openFrame<DiaryPage>({ device: owner.device, shell }, () => aheadMs)
  const opened: Page = {
    family,
    isOpen: true,
    kill() {
      opened.isOpen = false
      if (account !== owner.guest) home = family.account() ?? home
      if (planning?.on === opened) planning.end()
      close()
    },
  }
  await family.open(async () => (await fetch(`/session?of=${account}`)).text())
  return opened
}

async function currentPage(): Promise<Page> {
  if (!page?.isOpen) page = await openPage()
  return page
}

let ids = 0
const newId = () => `00000000-0000-4000-8000-${owner.number}${String(++ids).padStart(11, '0')}`

/** Writes for a while, and perhaps loses the page over it. */
async function live(seed: number) {
  const chance = chanceOf(seed)
  if (!page?.isOpen) await suffer(chance)
  const first = await currentPage()
  if (!isForgetful && chance.is(0.1)) disk.free = 0
  const second = owner.device === 'web' && chance.is(0.2) ? await openPage() : undefined
  for (let left = chance.below(DEEDS_A_TURN); left >= 0; left--) {
    const on = second && chance.is(0.5) ? second : first
    const writing = isAway(on) && chance.is(0.15) ? goBack(on) : write(on, chance)
    if (left > 0 && chance.is(0.6)) await writing
  }
  await pause(chance.below(LIFE_MS))
  disk.free = Number.POSITIVE_INFINITY
  second?.kill()
  if (chance.is(0.1)) await lend(first)
  else if (chance.is(0.6)) first.kill()
}

async function write(on: Page, chance: Chance) {
  const { photograph, rows, write } = on.family
  const babyId = owner.babies[on.family.account() ?? home] ?? ''
  let planned = () => {}
  const medicines: Scene['medicines'] = async () => {
    // The plan shows the last change before anybody makes another.
    while (planning) await planning.isOver
    planned = beginPlanning(on)
    return on.family.medicines()
  }
  const scene = { chance, newId, rows, medicines, photograph, babyId, poured }
  // Without a line or a disk there may be no photo to write about.
  const deed = await nextDeed(scene).catch(() => undefined)
  if (!deed) return planned()
  const done: Done = { ...deed, isApart: isAway(on), isSafe: false }
  deeds.push(done)
  const { method, path, body } = deed
  try {
    await write(path, { method, body })
    done.isSafe = on.isOpen
    if (deed.medicine) await untilShown(deed.medicine, on)
  } catch (error) {
    done.error = String(error)
  } finally {
    planned()
  }
}

/** The app doesn't wait for a slow store; nobody changes a plan again before the last change is to be seen. */
async function untilShown(medicine: string, { family }: Page) {
  for (let tries = 0; tries < LOOKS_MAX; tries++) {
    if (JSON.stringify((await family.medicines()) ?? []).includes(medicine)) return
    await pause(LOOK_AGAIN_MS)
  }
}

/** Whether the family has yet to get its earlier diary back. */
const isAway = ({ family }: Page) => owner.former !== undefined && family.account() !== owner.former

async function goBack({ family }: Page) {
  try {
    const offer = await fetch(`/way-back?of=${family.account()}&to=${owner.former}`)
    await family.goBack(await offer.text())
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

/** What happens to a phone while the app is closed. */
async function suffer(chance: Chance) {
  if (chance.is(0.3)) aheadMs = owner.aheadMs + chance.pick(CLOCKS)
  if (chance.is(0.15)) await forgetDatabase('nuvika')
  if (!isForgetful || !chance.is(0.4)) return
  if (shell && isAllInShell()) {
    await forgetPage()
    await forgetDatabase('nuvika')
  } else if (!shell && (await hasWholeCopy())) localStorage.clear()
}

const forgetDatabase = (name: string) =>
  new Promise((resolve) => {
    const request = indexedDB.deleteDatabase(name)
    request.onsuccess = resolve
    request.onerror = resolve
  })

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
const GUEST = 'Written by a guest'

const phone = {
  async take(by: Owner) {
    // An evening long ago may have had the same address.
    localStorage.clear()
    for (const { name } of await indexedDB.databases()) if (name) await forgetDatabase(name)
    owner = by
    home = by.account
    aheadMs = by.aheadMs
    const now = Date.now
    Date.now = () => now() + by.aheadMs
    const chance = chanceOf(by.seed)
    const parts = by.device === 'web' ? undefined : deviceParts(by.device, () => {}, disk)
    isForgetful = chance.is(0.5)
    shell = parts && !isForgetful ? unreliable(parts, chance) : parts
  },
  live,
  async settle() {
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
    const everything = JSON.stringify([contents, { ...localStorage }])
    const ofGuest = [owner.guest, GUEST].filter((word) => everything.includes(word))
    return { ...contents, account, deeds, ofGuest }
  },
}

export type DiaryPhone = typeof phone

Object.assign(window, { phone })
