/** Sends what waits in the queue: one write after the other, in the order in which the family made them. */

import { quietly } from '../platform/jobs'
import { DAY_MS } from '../platform/spans'
import { partsOf } from '../reports/failures'
import { reportFault } from '../reports/faults'
import { babyOf } from '../request/baby'
import { localApply } from '../request/localApply'
import { mayBeOnline, maybeDelivered } from '../request/refusals'
import { serverNow } from '../request/serverClock'
import { durableAvailable } from '../storage/nativeStore'
import { checkOutboxOwner, flushDurableState } from '../storage/phoneState'
import { isDiaryPath, LIST_KINDS } from './diaryPaths'
import { repairHeld } from './future'
import {
  babyCreationOf,
  describeItem,
  faultPlace,
  isCreationOf,
  methodOf,
  type OutboxItem,
  pathOf,
  saidBy,
  targetOf,
  touchedIds,
} from './items'
import { noteLateEdit } from './lateEdits'
import { logOutbox } from './log'
import { backoffMs, LONGEST_PAUSE_MS, outcomeOf } from './outcome'
import {
  changeQueue,
  forgetShelved,
  keepRefused,
  leaveOldDiary,
  markItem,
  marksKept,
  openShelf,
  readQueue,
  readShelf,
  settleItem,
  shelveItem,
  unshelve,
} from './queue'
import { droppedCreations, noteCreatedBaby, unmarkDeleting } from './recent'
import { setSyncRedo } from './redo'

/** Delivers one write; fails with the `status` and `code` of a refusal, or without them when no answer came. */
export type Sender = (item: OutboxItem) => Promise<void>

const HELD_AFTER_TRIES = 8
const HELD_AFTER_MS = DAY_MS
const CLOCK_SLACK_MS = 300_000
/** So many writes in a row are refused with a 403 before nothing else is tried. */
const FORBIDDEN_MAX = 3
const ROW_WAIT_MS = 2_000

let running: Promise<void> | undefined
let isAskedAgain = false

export const drainRunning = () => running !== undefined
export const drainSettled = (): Promise<void> => running ?? Promise.resolve()

/** Sends what is due. While a run is going, a second call returns at once. */
export async function startDrain(send: Sender): Promise<void> {
  if (running) {
    isAskedAgain = true
    return
  }
  running = drainWhileAsked(send)
  try {
    await running
  } catch (error) {
    const { code, name } = partsOf(error)
    logOutbox(() => [`drain-fail ${code ?? name ?? '?'}`])
    throw error
  }
}

/** A write that comes while the last one is on its way must not wait for the next occasion. */
async function drainWhileAsked(send: Sender): Promise<void> {
  try {
    let isOpen: boolean
    do {
      isAskedAgain = false
      isOpen = await inOnePageOnly(() => drain(send))
    } while (isOpen && isAskedAgain)
  } finally {
    running = undefined
  }
}

/** Two open pages share one queue: sending it side by side would mix up the order. */
const inOnePageOnly = (job: () => Promise<boolean>): Promise<boolean> =>
  navigator.locks ? navigator.locks.request('nuvika:queue', job) : job()

type Run = {
  tried: Set<string>
  blockedIds: Set<string>
  blockedBabies: Set<string>
  /** Refused as if nobody were signed in. Whether that is so, the next one shows. */
  forbidden: OutboxItem[]
}

/** Answers whether the way to the service was open until the end. */
async function drain(send: Sender): Promise<boolean> {
  await leaveOldDiary()
  await checkOwner()
  // Also when nothing waits any more: the next start would send again what this one couldn't note as sent.
  await keepRefused()
  const run: Run = { tried: new Set(), blockedIds: new Set(), blockedBabies: new Set(), forbidden: [] }
  for (let item = nextItem(run); item; item = nextItem(run)) {
    run.tried.add(saidBy(item))
    await checkOwner()
    if (!(await deliver(item, send, run))) return false
  }
  return true
}

async function checkOwner() {
  if (!durableAvailable()) return
  await flushDurableState()
  checkOutboxOwner()
}

/** The first write that may go now. One that must wait holds back all later ones to the same entries. */
function nextItem(run: Run): OutboxItem | undefined {
  repairHolds()
  const now = Date.now()
  for (const item of readQueue()) {
    const baby = babyOf(item.path)
    const ids = touchedIds(item)
    const shelf = readShelf()
    const missingBaby = babyCreationOf(item)
      ? undefined
      : [...ids, baby].find((id) => Object.hasOwn(shelf, id))
    const isBlocked = ids.some((id) => run.blockedIds.has(id)) || run.blockedBabies.has(baby)
    const isDeletion = methodOf(item) === 'DELETE' && targetOf(item) === missingBaby
    if (missingBaby && isDeletion) forgetShelved(item, missingBaby)
    else if (missingBaby) shelveItem(item, missingBaby)
    else if (isBlocked) block(run, item)
    else if (!isDue(item, now)) block(run, item)
    else if (!run.tried.has(saidBy(item))) return item
  }
}

function repairHolds() {
  const now = serverNow()
  changeQueue((items) => repairHeld(items, now), 'repaired')
}

function block({ blockedIds, blockedBabies }: Run, item: OutboxItem) {
  for (const id of touchedIds(item)) blockedIds.add(id)
  const baby = babyCreationOf(item)
  if (baby) blockedBabies.add(baby)
}

/**
 * A first failure in the future, or a pause longer than any, means that the clock was set back since: nobody knows how
 * long it has waited.
 */
const isDue = ({ next = 0, since = 0 }: OutboxItem, now: number) =>
  next <= now || Math.max(since, next - LONGEST_PAUSE_MS) - now > CLOCK_SLACK_MS

/** Answers whether the way to the service is open. */
async function deliver(waiting: OutboxItem, send: Sender, run: Run): Promise<boolean> {
  const item = noteDeparture(waiting)
  if (item !== waiting) await marksKept()
  const { status, code, mayHaveArrived } = await answerTo(item, send)
  const outcome = outcomeOf(status, code)
  logOutbox(() => [
    ['send', status, code, outcome, describeItem(item)].filter((part) => part !== undefined).join(' '),
  ])

  const sent = mayHaveArrived || waiting.sent || undefined
  if (outcome === 'stop') {
    markItem(item, { sent })
    if (status !== 403 || run.forbidden.length >= FORBIDDEN_MAX) return false
    run.forbidden.push({ ...item, sent })
    block(run, item)
    return true
  }
  if (outcome === 'retry' || outcome === 'hold') postpone(item, sent, outcome === 'hold', status, code)
  else if (outcome === 'drop') await drop(item, status, code)
  else {
    settleDone(item)
    // The service takes writes: it is these that it doesn't want.
    for (const forbidden of run.forbidden.splice(0)) postpone(forbidden, forbidden.sent, true, 403)
  }
  return true
}

/**
 * A new entry counts as sent from here on: when the app is killed now and the entry deleted later, the
 * service must hear of that.
 */
function noteDeparture(item: OutboxItem): OutboxItem {
  if (item.sent || !isCreationOf(item, targetOf(item))) return item
  markItem(item, { sent: true })
  return { ...item, sent: true }
}

type Answer = { status: number; code?: string; mayHaveArrived: boolean }

async function answerTo(item: OutboxItem, send: Sender): Promise<Answer> {
  const wasOnline = mayBeOnline()
  try {
    await send(item)
    return { status: 200, mayHaveArrived: true }
  } catch (error) {
    const { status, code } = partsOf(error)
    const known = Number(status) || 0
    const mayHaveArrived = known >= 500 || (known === 0 && maybeDelivered(error, wasOnline))
    return { status: known, code: typeof code === 'string' ? code : undefined, mayHaveArrived }
  }
}

function postpone(
  item: OutboxItem,
  sent: boolean | undefined,
  isRefused: boolean,
  status: number,
  code?: string,
) {
  const now = Date.now()
  const tries = Math.max(item.tries ?? 0, isRefused ? HELD_AFTER_TRIES - 1 : 0) + 1
  const since = Math.min(item.since ?? now, now)
  const held = tries >= HELD_AFTER_TRIES || now - since >= HELD_AFTER_MS
  if (held && !item.held) {
    reportFault('held', { message: [status, code].filter(Boolean).join(' '), place: faultPlace(item) })
  }
  markItem(item, {
    sent,
    tries,
    since,
    next: now + (held ? LONGEST_PAUSE_MS : backoffMs(tries)),
    ...(held && { held }),
    ...(code && { refusedCode: code }),
  })
}

async function drop(item: OutboxItem, status: number, code?: string) {
  const isGone = status === 404
  if (isGone && item.method === 'DELETE') {
    if (!noteLateEdit(item)) return
    // A page that was closed too soon may have shown the entry once more, and the service will never speak of it.
    const target = targetOf(item)
    const isOver = readQueue().every((other) => other.id === item.id || !touchedIds(other).includes(target))
    if (isOver) await localApply(item.path, { method: 'DELETE' })
    return settleItem(item)
  }

  const isLostMark = isGone && item.method === 'PATCH' && /^\/marks\/[^/]+$/.test(pathOf(item.path))
  const context = isLostMark ? `; ${await dropContext(item)}` : ''
  reportFault('dropped', {
    message: [status, code].filter(Boolean).join(' ') + context,
    place: faultPlace(item),
  })
  if (isDiaryPath(item.path)) setSyncRedo()

  const baby = babyCreationOf(item)
  const target = targetOf(item)
  // It stays, and takes edits again.
  if (item.method === 'DELETE') unmarkDeleting(target)
  if (baby && code === 'err.babyLimit') openShelf(baby)
  else if (isCreationOf(item, target)) {
    droppedCreations.add(target)
    if (code === 'err.sleeping' || code === 'err.feedingOpen') dropEditsOf(target)
  }
  settleItem(item)
}

/** Edits of an entry that never came to be can only fail. */
function dropEditsOf(target: string) {
  for (const item of readQueue()) {
    if (methodOf(item) !== 'POST' && !(item.body && 'wake' in item.body) && targetOf(item) === target)
      settleItem(item)
  }
}

/** What tells the makers how an edit could outlive its entry. */
async function dropContext(item: OutboxItem): Promise<string> {
  const target = targetOf(item)
  const list = pathOf(item.path).slice(0, -target.length - 1)
  const row = await rowOf(list, target)
  const baby = babyOf(item.path)
  const rowBaby = row === 'unavailable' ? undefined : row?.babyId
  const fields = ['at', 'durationMs', 'note'].filter((name) => item.body && name in item.body)
  const isCreationQueued = readQueue().some((other) => isCreationOf(other, target))
  return [
    `local=${row === 'unavailable' ? row : row ? 'present' : 'absent'}`,
    `baby=${!baby || !rowBaby ? 'unknown' : baby === rowBaby ? 'same' : 'different'}`,
    `create=${droppedCreations.has(target) ? 'dropped' : isCreationQueued ? 'queued' : 'unknown'}`,
    `fields=${fields.join('+') || 'other'}`,
  ].join('; ')
}

async function rowOf(list: string, id: string) {
  const kind = LIST_KINDS[list]
  if (!kind) return undefined
  const late = new Promise<'unavailable'>((resolve) => setTimeout(() => resolve('unavailable'), ROW_WAIT_MS))
  const reading = quietly(async () => {
    const { getRow } = await import('../storage/diary')
    return getRow(kind, id)
  })
  return (await Promise.race([reading, late])) ?? undefined
}

// ---- After a delivery ----

type DoneListener = (item: OutboxItem) => void
const doneListeners = new Set<DoneListener>()

/** Hears of every write that reached the service; answers how to stop that. */
export function onOutboxDone(listener: DoneListener): () => void {
  doneListeners.add(listener)
  return () => {
    doneListeners.delete(listener)
  }
}

/** The service has taken a write. */
export function settleDone(item: OutboxItem): void {
  if (!noteLateEdit(item)) return
  settleItem(item)
  noteCreatedBaby(item)
  unshelve(item)
  for (const listener of [...doneListeners]) void quietly(() => listener(item))
}
