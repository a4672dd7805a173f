/** The queue of a browser: one for all open pages, in the database that they share. */

import { inTime, inTurn, pause, quietly } from '../platform/jobs'
import { recordOf } from '../platform/outside'
import { durableState } from '../storage/durable'
import { REVISION, UNCONFIRMED } from '../storage/queueKeys'
import { sameJson } from './items'
import {
  applied,
  isEmptied,
  itemsIn,
  type Kept,
  type Made,
  newest,
  readPage,
  revision,
  shelfIn,
  stored,
  type Waiting,
  writeForAll,
} from './keptQueue'
import { setSyncRedo } from './redo'
import { changeShadow } from './shadow'
import { holdPage, inTurnOfPages, isOpen, PAGE } from './turns'

/** Nobody waits longer for the database. */
export const DATABASE_LIMIT_MS = 1_500
/** What one page writes to page storage, the others hear a little later. */
const HEARD_AFTER_MS = 30
/** Only who has this turn writes there what the database has no room for. */
const PAGE_TURN = 'nuvika:queue-page'
/** A step of the revision for what page storage alone knows: what the database took meanwhile is newer than that. */
const ALONE = 0.001

/** What the database had last, what this page has changed since, and what comes of both. */
let confirmed: Kept | undefined
let changes: Made[] = []
let madeEver = 0
let view: Kept | undefined
/** What an earlier page had no time to bring to the database. */
let leftover: { by: string; on: number; waiting: Waiting } | undefined

const inDatabaseTurn = inTurn()
let lastConfirm: Promise<void> = Promise.resolve()
let isLate = false
/** Whether page storage has what the database hasn't confirmed yet. */
let isNoted = false

export function shown(): Kept {
  if (!view) {
    leftover = readLeftover()
    view = withLeftover(readPage())
    globalThis.addEventListener?.('storage', ({ key }) => {
      if (key === REVISION || key === null) void quietly(readDatabase)
    })
  }
  return view
}

function readLeftover(): typeof leftover {
  const { by, on, q, shelf } = recordOf(stored(UNCONFIRMED))
  if (on === undefined || by === PAGE) return undefined
  return { by: String(by), on: Number(on), waiting: { q: itemsIn(q), shelf: shelfIn(shelf) } }
}

/** It was made from this very queue, or it is older than that. */
function withLeftover(kept: Kept): Kept {
  const { on, waiting } = leftover ?? {}
  return waiting && on === kept.rev ? applied(kept, { change: () => waiting, now: Date.now() }) : kept
}

/** Whether the database lacks anything, here or in the note of another page. */
export const isUnconfirmed = () => changes.length > 0 || durableState.getItem(UNCONFIRMED) !== null

export function changeShared(made: Made): boolean {
  const before = shown()
  view = applied(before, made)
  if (view === before) return false
  changes.push(made)
  madeEver++
  holdPage()
  noteUnconfirmed()
  void quietly(() => confirm())
  return true
}

/** A page may be closed before the database has heard of its last change. */
function noteUnconfirmed() {
  if (changes.length > 0 && view) {
    const { q, shelf } = view
    const on = confirmed?.rev ?? revision()
    isNoted = durableState.setItem(UNCONFIRMED, JSON.stringify({ by: PAGE, on, q, shelf }))
  }
  // What stood there before is in the database now, or may have been taken back since.
  if (changes.length === 0 || !isNoted) dropNoteOf(PAGE)
}

/** Another page may have written its own there since. */
function dropNoteOf(page: string) {
  if (String(recordOf(stored(UNCONFIRMED)).by) === page) durableState.removeItem(UNCONFIRMED)
}

export function readDatabase(): Promise<void> {
  shown()
  return confirm(true)
}

/** The same, but nobody has to wait long for it, nor hear of a failure. */
export async function followOthers(): Promise<void> {
  await quietly(() => inPatience(readDatabase()))
}

/** Brings the changes of this page to the database, all at once, and learns what others have changed. */
function confirm(isAsked = false): Promise<void> {
  lastConfirm = inDatabaseTurn(async () => {
    if (changes.length === 0 && !isAsked) return
    // The note may be that of a page that was closed since.
    if (confirmed && changes.length === 0) leftover = readLeftover()
    if (leftover && (await isOpen(leftover.by))) leftover = undefined
    const { next, count } = await changeDatabase()
    if (leftover) dropNoteOf(leftover.by)
    leftover = undefined
    changes = changes.slice(count)
    confirmed = next
    view = changes.reduce(applied, next)
    if (isNewerThanPage(next)) writeForAll(next)
    noteUnconfirmed()
  })
  return lastConfirm
}

/** Two pages that wrote there at once may have left parts of both. */
function isNewerThanPage({ rev, q, shelf }: Kept): boolean {
  if (rev !== revision()) return rev > revision()
  const page = readPage()
  return !sameJson([q, shelf], [page.q, page.shelf])
}

/** What came of the first so many changes: those made until the queue was ready for them. */
type Outcome = { next: Kept; count: number }

const changed = (kept: Kept): Outcome => ({
  next: changes.reduce(applied, withLeftover(kept)),
  count: changes.length,
})

async function changeDatabase(): Promise<Outcome> {
  let latest = confirmed
  let outcome: Outcome | undefined
  let hasLostPage = false
  /** Answers whether page storage was ahead, and may be so by more than this page has heard. */
  const change = async (hasHeardAll: boolean) => {
    let isBehind = false
    await changeShadow((known) => {
      hasLostPage = !confirmed && isEmptied(revision(), known)
      latest = newest(known)
      isBehind = !Array.isArray(known) && latest.rev > (known?.rev ?? 0)
      if (isBehind && !hasHeardAll) return undefined
      outcome = changed(latest)
      const { next } = outcome
      return Array.isArray(known) || next.rev !== (known?.rev ?? 0) ? next : undefined
    })
    return isBehind
  }
  try {
    if (await change(false)) {
      await inTurnOfPages(PAGE_TURN, async () => {
        await pause(HEARD_AFTER_MS)
        await change(true)
      })
    }
    if (hasLostPage) setSyncRedo()
    if (outcome) return outcome
    throw new DOMException('Очередь не прочиталась', 'AbortError')
  } catch (error) {
    return changePageAlone(latest, error)
  }
}

/** Without the database, page storage is all that a browser has. Fails as the database did when that is full, too. */
const changePageAlone = (latest: Kept | undefined, error: unknown): Promise<Outcome> =>
  inTurnOfPages(PAGE_TURN, async () => {
    // It may have had no room for what came last.
    const known = latest && isNewerThanPage(latest) ? latest : readPage()
    const { next, count } = changed(known)
    // What was refused and taken back has changed nothing: another page may just have done so.
    if (sameJson([next.q, next.shelf], [known.q, known.shelf])) return { next: known, count }
    const own = { ...next, rev: Number((known.rev + ALONE).toFixed(3)) }
    if (!writeForAll(own)) throw error
    await pause(HEARD_AFTER_MS)
    return { next: own, count }
  })

export async function sharedKept(): Promise<void> {
  const kept = lastConfirm
  const wanted = madeEver
  try {
    if (!(await inPatience(kept)) && !isNoted) await kept
  } catch (error) {
    // What was made since may be refused, and this have been kept before.
    if (madeEver - changes.length < wanted) throw error
  }
}

/** Waits for the database, but not for long, nor twice for a slow one. Answers whether it was in time. */
async function inPatience(work: Promise<void>): Promise<boolean> {
  const isDone = await inTime(
    work.then(() => true),
    isLate ? 0 : DATABASE_LIMIT_MS,
    false,
  )
  isLate = !isDone
  return isDone
}
