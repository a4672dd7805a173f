/**
 * While a diary moves to another account nothing is written to it, and a phone notes, beyond a killed app, what is
 * being brought together.
 */

import { parseJson, recordOf } from '../platform/outside'
import { connectLocalSide } from '../request/localSide'
import { isMigrating } from '../session/modes'
import { RecoveryError } from '../session/recovery'
import { durableAvailable, durableRead, durableWrite, MERGE_BODY, MERGE_NOTE } from '../storage/nativeStore'
import { flushDurableState } from '../storage/phoneState'
import { translate } from '../text/catalogue'
import type { Body } from './items'

/** Each takes three bytes at most: Android can't read back a row above 2 MB. */
const PIECE_CHARACTERS = 160_000
/** After these answers the service has certainly merged nothing. */
const REFUSALS = [400, 401, 403, 404, 409, 413, 422, 429]

export const isMergeRefusal = (status: number) => REFUSALS.includes(status)

export type MergeJournal = {
  version: 1
  /** The session of the account that the diary moves to. */
  token: string
  /** The session of the account that it leaves. */
  from?: string
  phase: 'request' | 'committed'
  /** Nothing is left in the old account. */
  spare?: boolean
}

let isPending = false
let isClaiming = false

/** The diary is with the service, and no answer has settled the merge yet. */
export const mergePending = () => isPending

/** Another open page may be the one that moves the diary. */
export const writesBlocked = () => isPending || isClaiming || isMigrating()

connectLocalSide({ isMerging: mergePending, isMoving: () => isClaiming })

export async function beginMergeJournal(token: string, body: Body, from?: string): Promise<void> {
  if (isPending) {
    const cause = new Error('Previous merge requires recovery')
    throw new RecoveryError('merge_pending', translate('err.diaryTransfer'), { cause })
  }
  isPending = true
  if (!durableAvailable()) return
  try {
    // What an earlier sign-out could not clear away would otherwise take this note with it.
    await flushDurableState()
    const pieces = piecesOf(JSON.stringify(body)).map((value, index) => ({
      store: MERGE_BODY.store,
      key: String(index),
      value,
    }))
    await durableWrite([
      MERGE_BODY,
      ...pieces,
      noteOf({ version: 1, token, ...(from && { from }), phase: 'request' }),
    ])
  } catch (error) {
    // Nothing was noted, so nothing will be sent: the family may go on writing.
    isPending = false
    throw error
  }
}

function piecesOf(text: string): string[] {
  const pieces: string[] = []
  for (let start = 0; start < text.length; ) {
    let end = start + PIECE_CHARACTERS
    // Two halves of one sign must not get into different rows.
    if (/[\uD800-\uDBFF]/.test(text.charAt(end - 1))) end--
    pieces.push(text.slice(start, end))
    start = end
  }
  return pieces
}

export async function commitMergeJournal(spare = false): Promise<void> {
  if (!durableAvailable() || !isPending) return
  const journal = await readMergeJournal()
  if (!journal) throw broken('merge_missing', 'Missing merge journal')
  await durableWrite([noteOf({ ...journal, phase: 'committed', ...(spare && { spare }) })])
}

const noteOf = (journal: MergeJournal) => ({ ...MERGE_NOTE, value: JSON.stringify(journal) })

export async function clearMergeJournal(): Promise<void> {
  if (durableAvailable()) {
    await flushDurableState()
    await durableWrite([MERGE_NOTE, MERGE_BODY])
  }
  isPending = false
}

export async function readMergeJournal(): Promise<MergeJournal | null> {
  if (!durableAvailable()) return null
  const [row] = await durableRead(MERGE_NOTE.store, MERGE_NOTE.key)
  if (!row) return null
  const journal = parseJson(row.value)
  if (!isJournal(journal)) throw broken('merge_invalid', 'Invalid merge journal')
  return journal
}

function isJournal(value: unknown): value is MergeJournal {
  const { version, token, phase } = recordOf(value)
  const isKnownPhase = phase === 'request' || phase === 'committed'
  return version === 1 && typeof token === 'string' && token !== '' && isKnownPhase
}

/** What was being sent: the only copy, when the diary itself has been lost since. */
export async function readMergeBody(): Promise<Body | null> {
  if (!(await readMergeJournal())) return null
  const pieces = await durableRead(MERGE_BODY.store)
  const inOrder = pieces.sort((a, b) => Number(a.key) - Number(b.key))
  const body = parseJson(inOrder.map(({ value }) => value).join(''))
  if (!body) throw broken('merge_invalid', 'Invalid merge journal')
  return recordOf(body)
}

const broken = (code: 'merge_missing' | 'merge_invalid', cause: string) =>
  new RecoveryError(code, translate('err.diaryTransfer'), { cause: new Error(cause) })

/** After a refusal nothing needs to be recovered. Answers whether that was so. */
export async function clearJournalOnRefusal(status: number): Promise<boolean> {
  if (!isPending || !isMergeRefusal(status)) return false
  await clearMergeJournal()
  return true
}

/** A diary is about to leave its account: nothing may be written to it any more. */
export function markClaimRunning(): void {
  isClaiming = true
}

/** The try is over, however it ended. What it has noted stays for the next one. */
export function clearClaimRunning(): void {
  isClaiming = false
  isPending = false
}
