/**
 * Moves the family's diary to another account, and the family with it. The session changes last: whatever breaks the
 * move off before, the old diary is as it was, and the next try begins anew with the session that it was given.
 * The service skips what it has already.
 */

import { inTurn, quietly } from '../../core/platform/jobs'
import { isRecord, listOf, recordOf } from '../../core/platform/outside'
import { safeSet } from '../../core/platform/storage'
import { funnelEvent } from '../../core/reports/funnel'
import { ApiError, unreadableAnswer } from '../../core/request/errors'
import { belongings } from '../../core/session/belongings'
import { clearChatToken, storedChatToken } from '../../core/session/chatCredential'
import { openDiaryOf } from '../../core/session/diaryIdentity'
import { forgetProfile } from '../../core/session/ending'
import {
  clearMigratingToken,
  isLocalMode,
  mergingToken,
  migratingToken,
  setMerging,
  setMigrating,
  setMode,
  setMoved,
  setShared,
  shareState,
} from '../../core/session/modes'
import { inOnePage } from '../../core/session/moveLock'
import {
  awaitIdentity,
  getToken,
  isSameAccount,
  isStillOpen,
  setToken,
  takeOwnToken,
  tokenIn,
} from '../../core/session/token'
import { hasDiaryData } from '../../core/storage/diary'
import { forgetLateEdits } from '../../core/sync/lateEdits'
import {
  clearClaimRunning,
  clearMergeJournal,
  markClaimRunning,
  mergePending,
  readMergeBody,
} from '../../core/sync/mergeJournal'
import { translate } from '../../core/text/catalogue'
import type { Baby } from '../backend/baby'
import { matchBabies } from './babies'
import { closeDiary } from './close'
import type { DiaryDump } from './dump'
import { bringLateEdits } from './late'
import { leaveDiary } from './leave'
import { apiAs, isRefusal, mergeUpload } from './merge'

/** A code that opens the other account, or a sign-in that answers with such a code or the account's token. */
export type Claim = string | (() => Promise<string | { token: string }>)

const oneByOne = inTurn()

/** Answers what the service says of the rows that it took; nothing when that account was open already. */
export async function moveDiary(claim: Claim): Promise<unknown> {
  const session = getToken()
  return oneByOne(() =>
    inOnePage(async () => {
      // A second tap, or another open page, may have been quicker.
      return isStillOpen(session) ? withoutWrites(() => move(claim)) : undefined
    }),
  )
}

async function withoutWrites<Result>(job: () => Promise<Result>): Promise<Result> {
  markClaimRunning()
  try {
    return await job()
  } catch (error) {
    if (mergePending()) window.dispatchEvent(new Event('nuvika:recovery-needed'))
    throw error
  } finally {
    setMigrating(false)
    clearClaimRunning()
    await quietly(awaitIdentity)
  }
}

async function move(claim: Claim): Promise<unknown> {
  if (shareState() === 'shared') {
    // What was begun before that was known would be tried, and refused, at every start.
    await giveUp()
    throw new Error(translate('chat.recoveryBlocked'))
  }
  const isLocal = isLocalMode()
  const session = getToken()
  // A diary that only this device had may be lost since it was last on its way.
  const sent = isLocal && !(await hasDiaryData()) ? await readMergeBody() : null
  const moving = isDump(sent) ? { dump: sent, isMatched: true } : { dump: await closeDiary(isLocal) }
  const token = await claimTransfer(claim)
  stopAfterSignOut(session)
  const isAgain = isSameAccount(token, mergingToken())
  if (!isAgain) forgetLateEdits()
  setMerging(token)
  await quietly(awaitIdentity)
  const brought = await bringDiary(token, isLocal, moving).catch(async (error) => {
    // An earlier try may have arrived: as long as that account is open, the next one has to know what changes until then.
    if (isRefusal(error) && !(isAgain && (await isOpen(token)))) await giveUp()
    throw error
  })
  // From here on the diary is there, whatever the service says to the rest: the next try has to bring what is new.
  return brought && changeAccount(token, isLocal, brought)
}

/** Whoever signs out meanwhile, or signs in elsewhere, must not find the other account open. */
function stopAfterSignOut(session: string | null) {
  if (!isStillOpen(session)) throw new Error(translate('err.failed'))
}

const isDump = (body: unknown): body is DiaryDump =>
  isRecord(body) && Array.isArray(body.babies) && isRecord(body.rows)

async function claimTransfer(claim: Claim): Promise<string> {
  const given = typeof claim === 'string' ? claim : await claim()
  if (typeof given !== 'string') return tokenIn(given)
  // The code is all that speaks for the family here.
  return tokenIn(await apiAs('', '/auth/transfer/claim', 'POST', { code: given }))
}

async function giveUp() {
  forgetLateEdits()
  await quietly(clearMergeJournal)
  setMerging(undefined)
}

/** The children of a `matched` dump go by their ids in the other diary already. */
type Moving = { dump: DiaryDump; isMatched?: boolean }

/** Answers nothing when that account was open already. */
async function bringDiary(token: string, isLocal: boolean, { dump, isMatched }: Moving) {
  const opened = getToken()
  const target = await accountOf(token)
  const session = isLocal ? migratingToken() : getToken()
  const user = session ? await userIdOfToken(session) : null
  stopAfterSignOut(opened)
  if (user === target.user.id && !isLocal) {
    takeOwnToken(token)
    await giveUp()
    return undefined
  }
  const from = session && user && user !== target.user.id ? session : undefined
  const pairs = isMatched ? [] : matchBabies(dump.babies, target.babies)
  const left = await bringLateEdits(token, pairs, dump)
  const { rows } = await mergeUpload(token, left, pairs, from)
  return { opened, target, from, rows }
}

type Brought = NonNullable<Awaited<ReturnType<typeof bringDiary>>>

async function changeAccount(
  token: string,
  isLocal: boolean,
  { opened, target, from, rows }: Brought,
): Promise<unknown> {
  if (from) await belongings.move(from, token)

  const joined = (await quietly(() => accountOf(token))) ?? target
  const former = from ?? (isLocal ? storedChatToken() : null)
  stopAfterSignOut(opened)
  openAccount(token, joined)
  forgetLateEdits()
  await quietly(awaitIdentity)
  if (from) void quietly(() => belongings.moved(from, token))
  if (isLocal) funnelEvent('cloud-move')
  try {
    await leaveDiary(former ?? undefined)
  } catch (error) {
    // A copy of what the service has makes room for the next one by itself.
    if (isLocal) throw error
  }
  return rows
}

type Account = { user: { id: unknown }; babies: Baby[]; spaceId?: unknown; shared?: unknown }

async function accountOf(token: string): Promise<Account> {
  const profile = recordOf(await apiAs(token, '/me'))
  const { user, babies } = profile
  if (!isRecord(user) || !user.id) throw unreadableAnswer()
  return { ...profile, user: { ...user, id: user.id }, babies: listOf(babies).filter(isBaby) }
}

async function isOpen(token: string): Promise<boolean> {
  try {
    await accountOf(token)
    return true
  } catch (error) {
    return !isRefusal(error)
  }
}

const isBaby = (value: unknown): value is Baby => isRecord(value) && typeof value.id === 'string'

/** Nobody, when the service doesn't know the session any more. */
async function userIdOfToken(token: string): Promise<unknown> {
  try {
    return (await accountOf(token)).user.id
  } catch (error) {
    if (error instanceof ApiError && error.status === 401) return null
    throw error
  }
}

/** All in one go: a start finds either the old session or the new one, with everything that belongs to it. */
function openAccount(token: string, account: Account) {
  forgetProfile()
  setShared(account.shared === true)
  clearChatToken()
  clearMigratingToken()
  setToken(token)
  setMode('cloud')
  setMerging(undefined)
  setMoved(true)
  setMigrating(false)
  safeSet('nuvika.me', JSON.stringify(account))
  openDiaryOf(account)
}
