/** Remembers, beyond a killed app, that two diaries are being merged: until that is settled nothing is written. */

import { parseJson } from '../platform/outside'
import { connectLocalSide } from '../request/localSide'
import { RecoveryError } from '../session/recovery'
import { durableAvailable, durableRead, durableWrite } from '../storage/nativeStore'
import { flushDurableState } from '../storage/phoneState'
import { translate } from '../text/catalogue'
import type { Body } from './items'

const ROW = { store: 'system', key: 'merge' }
/** After these answers the service has certainly merged nothing. */
const REFUSALS = [400, 401, 403, 404, 409, 413, 422, 429]

export type MergeJournal = {
  version: 1
  /** The session under which the merge runs. */
  token: string
  body: Body
  phase: 'request' | 'committed'
}

let isPending = false
let isClaiming = false

export const mergePending = () => isPending
export const writesBlocked = () => isPending || isClaiming

connectLocalSide({ isMerging: mergePending, isMoving: () => isClaiming })

export async function beginMergeJournal(token: string, body: Body): Promise<void> {
  if (!durableAvailable()) return
  if (isPending) {
    const cause = new Error('Previous merge requires recovery')
    throw new RecoveryError('merge_pending', translate('err.diaryTransfer'), { cause })
  }
  isPending = true
  try {
    // What an earlier sign-out could not clear away would otherwise take this note with it.
    await flushDurableState()
    await write({ version: 1, token, body, phase: 'request' })
  } catch (error) {
    // Nothing was noted, so nothing will be sent: the family may go on writing.
    isPending = false
    throw error
  }
}

export async function commitMergeJournal(): Promise<void> {
  if (!durableAvailable() || !isPending) return
  const journal = await readMergeJournal()
  if (!journal) throw broken('merge_missing', 'Missing merge journal')
  await write({ ...journal, phase: 'committed' })
}

const write = (journal: MergeJournal) => durableWrite([{ ...ROW, value: JSON.stringify(journal) }])

export async function clearMergeJournal(): Promise<void> {
  if (!durableAvailable()) return
  await flushDurableState()
  await durableWrite([ROW])
  isPending = false
}

export async function readMergeJournal(): Promise<MergeJournal | null> {
  if (!durableAvailable()) return null
  const [row] = await durableRead(ROW.store, ROW.key)
  if (!row) return null
  const journal = parseJson(row.value)
  if (!isJournal(journal)) throw broken('merge_invalid', 'Invalid merge journal')
  return journal
}

function isJournal(value: unknown): value is MergeJournal {
  const { version, token, body, phase }: Partial<Record<keyof MergeJournal, unknown>> = Object(value)
  const isKnownPhase = phase === 'request' || phase === 'committed'
  return version === 1 && typeof token === 'string' && token !== '' && !!body && isKnownPhase
}

const broken = (code: 'merge_missing' | 'merge_invalid', cause: string) =>
  new RecoveryError(code, translate('err.diaryTransfer'), { cause: new Error(cause) })

/** After a refusal nothing needs to be recovered. Answers whether that was so. */
export async function clearJournalOnRefusal(status: number): Promise<boolean> {
  if (!durableAvailable() || !isPending || !REFUSALS.includes(status)) return false
  await clearMergeJournal()
  return true
}

/** A transfer code is being redeemed: writes of the old diary must not reach the new account. */
export function markClaimRunning(): void {
  if (durableAvailable()) isClaiming = true
}

export function clearClaimRunning(): void {
  isClaiming = false
}
