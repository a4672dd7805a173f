/**
 * Keeps the copy in step with the account's diary: asks for all that has changed since the last revision it has
 * seen, page by page. How far it has come is kept with each page, so any page of the app can go on from there.
 */

import { isNative } from '../../core/platform/app'
import { quietly, singleFlight } from '../../core/platform/jobs'
import { steadyNow } from '../../core/platform/steadyClock'
import { createNotifier } from '../../core/platform/store'
import { api } from '../../core/request/api'
import { ApiError, unreadableAnswer } from '../../core/request/errors'
import { isStrangersAnswer } from '../../core/request/refusals'
import { isMigrating, mirrorOn, shareState } from '../../core/session/modes'
import { getToken, isSameAccount } from '../../core/session/token'
import { meta, OtherAccount } from '../../core/storage/diary'
import { isCreationOf, sameJson, targetOf, touchedIds } from '../../core/sync/items'
import { followOtherPages } from '../../core/sync/outbox'
import { takenSince } from '../../core/sync/recent'
import { endSyncRedo, takeSyncRedo } from '../../core/sync/redo'
import { dropUntold, forgetTold, noteTold } from './anew'
import { markFresh } from './answers'
import { dropShadowedSolids, dropStaleOpenSleeps } from './cleanup'
import { changeMirror, isMirrorOf, merelyWokenIds, replayQueued, waitingIds } from './copy'
import { isWhole, notePlanCaught, planCaught, readCursor, type SyncCursor, writeCursor } from './cursor'
import { fetchLearned } from './fetchLearned'
import { type Applied, applyPage, mergePlanList, pageIn, touchedIn } from './page'
import { requestPersistence } from './persistence'
import { resetSnapshot } from './seen'

const PAGES_A_RUN = 1_000
const PARTS = 'labs,ex,wear,air,act,run,meal'
const PLANS = {
  '/med-plans': 'medPlans',
  '/meal-plans': 'mealPlans',
  '/formula-plans': 'formulaPlans',
  '/supply-plans': 'supplyPlans',
} as const

/** What this run of the app knows of its syncs; times in ms. */
type Known = {
  /** Whether the service has anything to say to this at all; nothing before its first answer. */
  isSupported?: boolean
  /** The copy was another account's, or a diary of this device alone. */
  isStalled: boolean
  isRunning: boolean
  startedAt: number
  okAt: number
  /** Until when the copy has everything, on the steady clock. */
  wholeAt: number
  failedAt: number
  failure: string | null
}

const known: Known = {
  isStalled: false,
  isRunning: false,
  startedAt: 0,
  okAt: 0,
  wholeAt: 0,
  failedAt: 0,
  failure: null,
}

const synced = createNotifier<[news: { others: boolean }]>()

/** Calls back after a sync that has changed the copy; `others` tells that somebody else's changes were among it. */
export const onSynced = synced.on

/** Whether the copy is kept up to date this way. */
export const syncOn = () => mirrorOn() && known.isSupported !== false && !isMigrating() && !known.isStalled

type Wait = () => Promise<void>

/** Fetches what is new; answers whether the copy has changed. It waits before each page for as long as it is told. */
export const pullChanges = singleFlight(async (whenCalm: Wait = async () => {}): Promise<boolean> => {
  const session = getToken()
  if (!mirrorOn() || isMigrating() || known.isSupported === false || !session) return false
  if (!isNative()) void requestPersistence()
  known.isStalled = !(await isMirrorOf(session))
  if (known.isStalled) return false

  known.startedAt = Date.now()
  known.isRunning = true
  const run: Run = { session, askedAt: 0, hasChanged: false, others: false }
  try {
    if (await pullPages(run, whenCalm)) {
      await whenCalm()
      await finish(run)
    }
  } catch (error) {
    if (!(error instanceof OtherAccount)) noteFailure(error)
  } finally {
    known.isRunning = false
  }
  if (run.hasChanged) synced.notify({ others: run.others })
  return run.hasChanged
})

/** Fetches what is new; answers whether the copy has everything that the service had at that moment. */
export async function pullAll(): Promise<boolean> {
  const now = steadyNow()
  // A sync that was under way may have asked too early.
  for (let runs = 0; runs < 2 && known.wholeAt < now; runs++) await pullChanges()
  return known.wholeAt >= now
}

type Run = {
  session: string
  /** When the latest page was asked for, on the steady clock. */
  askedAt: number
  hasChanged: boolean
  others: boolean
}

function noteFailure(error: unknown) {
  console.error('Синхронизация не прошла:', error)
  known.failedAt = Date.now()
  const said =
    error instanceof ApiError ? `api ${error.status}` : error instanceof Error ? error.name : typeof error
  known.failure = said.slice(0, 120)
}

/** One page at a time over all open pages of the app: each goes on from where the last one has got to. */
const alone = <Answer>(job: () => Promise<Answer>): Promise<Answer> =>
  globalThis.navigator?.locks ? navigator.locks.request('nuvika:sync', job) : job()

/** Answers whether the copy holds everything now. */
async function pullPages(run: Run, whenCalm: Wait): Promise<boolean> {
  for (let count = 0; count < PAGES_A_RUN; count++) {
    await whenCalm()
    const outcome = await alone(() => pullPage(run))
    if (outcome !== 'more') return outcome === 'done'
  }
  return false
}

async function pullPage(run: Run): Promise<'more' | 'done' | 'stuck'> {
  const { session } = run
  if (!isSameAccount(getToken(), session)) throw new OtherAccount()
  const cursor = await readCursor(session)
  const shared = shareState() !== 'solo'
  const isRedo = takeSyncRedo()
  // What another open page has refused must not count as waiting any more.
  if (isRedo) await followOtherPages()
  const isAnew = isRedo || !cursor || cursor.shared !== shared || (cursor.rev === 0 && !cursor.ready)
  const start: SyncCursor = isAnew ? beginning(cursor, shared) : startOf(cursor)

  const askedAt = steadyNow()
  run.askedAt = askedAt
  const waiting = waitingIds()
  const woken = merelyWokenIds()
  const page = pageIn(await askForNews(start.rev, cursor !== undefined))
  if (!page) throw unreadableAnswer()

  const isSameDiary = page.space === start.space
  // Nothing may be seen of another one.
  const from = isSameDiary ? start : { ...start, old: undefined }
  if (from.rev > 0 && (page.reset || !isSameDiary)) {
    const anew = { ...beginning(isSameDiary ? from : undefined, shared), space: page.space }
    await changeMirror(session, async (diary) => writeCursor(diary, anew))
    return 'more'
  }
  if (page.more && page.next <= from.rev) return 'stuck'

  const lists = await fetchLearned(touchedIn(page))
  const next: SyncCursor = {
    ...from,
    rev: page.next,
    ready: from.ready || !page.more,
    space: page.space,
  }
  const applied = await changeMirror(session, async (diary) => {
    // The family may have signed out and in again: this page says nothing about a copy that has begun anew.
    if (!sameJson(await readCursor(session), cursor)) return undefined
    if (isAnew && from.old === undefined) {
      diary.empty()
      await resetSnapshot(diary)
    }
    const own = new Set([...waiting, ...waitingIds(), ...takenSince(askedAt)])
    const isEmpty = from.replay === true && from.old === undefined
    const applied = await applyPage(diary, page, lists, own, isEmpty)
    if (from.old !== undefined) {
      noteTold(diary, from.old, page)
      next.old = from.old + 1
      if (!page.more) await dropUntold(diary, next.old, new Set([...own].filter((id) => !woken.has(id))))
    }
    next.left = leftAfter(from, applied)
    next.mayDouble = from.mayDouble || applied.mayDouble
    if (from.replay) {
      const waitingNow = waitingIds()
      next.gone = [...(from.gone ?? []), ...applied.deleted.filter((id) => waitingNow.has(id))]
    }
    writeCursor(diary, next)
    return applied
  })
  if (!applied) return 'more'
  if (isRedo) endSyncRedo()
  if (applied.toReplay.size > 0) {
    await replayQueued(session, (item) => touchedIds(item).some((id) => applied.toReplay.has(id)))
  }

  run.hasChanged ||= applied.hasChanged || isAnew
  run.others ||= page.others
  // A page that was on its way while something was sent may lack just that.
  const hasAll = !page.more && takenSince(askedAt).length === 0 && !isSettled(next.left)
  return hasAll ? 'done' : 'more'
}

/** The diary is fetched from its first change on. What the copy holds answers until then, if that was all of it. */
function beginning(cursor: SyncCursor | undefined, shared: boolean): SyncCursor {
  const isKept = cursor !== undefined && isWhole(cursor) && cursor.shared === shared
  return { rev: 0, ready: false, shared, replay: true, ...(isKept && { space: cursor.space, old: 0 }) }
}

type Left = SyncCursor['left']

/** Nothing of what was left out waits to be sent any more: it can be asked for again. */
function isSettled(left: Left): boolean {
  const waiting = waitingIds()
  return left !== undefined && !left.ids.some((id) => waiting.has(id))
}

function startOf(cursor: SyncCursor): SyncCursor {
  const { left, ...others } = cursor
  return left && isSettled(left) ? { ...others, rev: left.rev } : cursor
}

function leftAfter({ rev, left }: SyncCursor, { hidden }: Applied): Left {
  if (hidden.length === 0) return left
  return { rev: Math.min(left?.rev ?? rev, rev), ids: [...new Set([...(left?.ids ?? []), ...hidden])] }
}

async function askForNews(since: number, isKnown: boolean): Promise<unknown> {
  try {
    const answer = await api(`/sync?since=${since}&with=${PARTS}`, {}, { net: true })
    known.isSupported = true
    return answer
  } catch (error) {
    const isMissing = error instanceof ApiError && error.status === 404 && !isStrangersAnswer(error)
    if (isMissing && !known.isSupported && !isKnown) known.isSupported = false
    throw error
  }
}

// ---- When everything is there ----

async function finish(run: Run): Promise<void> {
  const { session } = run
  const cursor = await readCursor(session)
  const gone = new Set(cursor?.gone)
  if (cursor?.replay) {
    await replayQueued(session, (item) => !(isCreationOf(item, targetOf(item)) && gone.has(targetOf(item))))
  }
  if (cursor?.replay || cursor?.mayDouble) {
    await changeMirror(session, async (diary) => {
      const ours = new Set([...waitingIds(), ...takenSince(run.askedAt), ...(cursor.left?.ids ?? [])])
      const sleeps = await dropStaleOpenSleeps(diary, ours)
      const hasDroppedSolids = await dropShadowedSolids(diary, ours)
      run.hasChanged ||= sleeps.hasChanged || hasDroppedSolids
      const latest = await readCursor(session)
      if (!latest) return
      const { old, ...others } = latest
      if (old !== undefined) forgetTold(diary, old)
      writeCursor(diary, { ...others, replay: false, gone: [], mayDouble: !sleeps.isSettled })
    })
  }
  for (const [path, list] of Object.entries(PLANS)) {
    if (!(await planCaught(path)) && (await fetchPlans(session, path, list))) run.hasChanged = true
  }
  await changeMirror(session, async (diary) => markFresh(diary))
  known.okAt = Date.now()
  known.wholeAt = run.askedAt
}

async function fetchPlans(
  session: string,
  path: string,
  list: (typeof PLANS)[keyof typeof PLANS],
): Promise<boolean> {
  const askedAt = steadyNow()
  const waiting = waitingIds()
  const answer = await quietly(() => api(path, {}, { net: true }))
  if (!Array.isArray(answer)) return false
  await changeMirror(session, async (diary) => {
    const ours = new Set([...waiting, ...waitingIds(), ...takenSince(askedAt)])
    await mergePlanList(diary, list, answer, ours)
    await notePlanCaught(diary, path)
  })
  return true
}

// ---- For live diagnostics ----

export async function syncStatus() {
  const session = getToken()
  const cursor = session ? await quietly(() => readCursor(session)) : undefined
  const agoOf = (time: number) => (time > 0 ? Math.max(0, Date.now() - time) : null)
  return {
    on: syncOn(),
    token: session !== null,
    supported: known.isSupported ?? null,
    stalled: known.isStalled,
    migrating: isMigrating(),
    running: known.isRunning,
    holding: false,
    startedAgoMs: agoOf(known.startedAt),
    okAgoMs: agoOf(known.okAt),
    failAgoMs: agoOf(known.failedAt),
    fail: known.failure,
    rev: cursor?.rev ?? null,
    ready: cursor?.ready ?? null,
    freshAgoMs: agoOf(Number(await quietly(() => meta('mirror.freshAt')))),
  }
}
