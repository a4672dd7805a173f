/** What a changed feeding is to hold: its times stay in step with each other. */

import { DAY_MS, MINUTE_MS } from '../../core/platform/spans.ts'
import { retimeBreast, type TimedFeeding } from './breastTimer.ts'

const LONGEST_BOTTLE_MS = DAY_MS

const BOTTLE_FIELDS = ['amountMl', 'formulaWasteMl', 'formulaStockId', 'milk', 'via', 'waterMl'] as const

/** A field that wasn't sent is absent. */
type FeedingEdit = Partial<
  Pick<
    TimedFeeding,
    (typeof BOTTLE_FIELDS)[number] | 'startedAt' | 'side' | 'leftMs' | 'rightMs' | 'note' | 'photoId'
  >
> & { at?: number; durationMs?: number }

type Patch = Partial<TimedFeeding> & { at: number }

/** The fields to write. */
export function feedingPatch(stored: TimedFeeding, sent: FeedingEdit, now: number): Patch {
  const isSideEdit = sent.leftMs !== undefined && stored.kind === 'breast' && stored.endedAt != null
  const edit = meantBy(sent, stored, isSideEdit)
  const at = edit.at ?? stored.at
  const patch: Patch = {
    at,
    ...sentOf(edit, ['side', 'note', 'photoId']),
    ...(stored.kind === 'bottle' ? bottleTimes(stored, edit, at) : breastTimes(stored, edit, at, now)),
  }
  if (isSideEdit) return { ...patch, leftMs: edit.leftMs, rightMs: edit.rightMs }
  const isOther = (field: 'durationMs' | 'side') =>
    edit[field] !== undefined && edit[field] !== (stored[field] ?? null)
  // The sides no longer add up.
  return isOther('durationMs') || isOther('side') ? { ...patch, leftMs: null, rightMs: null } : patch
}

/** A screen shows whole minutes: the minute that it showed before is no change. */
function meantBy(sent: FeedingEdit, stored: TimedFeeding, isSideEdit: boolean): FeedingEdit {
  const edit = { ...sent }
  if (!isSideEdit) {
    // The length was the sum of the sides, which this feeding can't take.
    if (typeof edit.leftMs === 'number') delete edit.durationMs
    delete edit.leftMs
    delete edit.rightMs
    if (sameRoundedMinute(edit.durationMs, stored.durationMs)) delete edit.durationMs
  }
  const isOpen = stored.kind === 'breast' && stored.endedAt == null
  if (isOpen && edit.at !== undefined && stored.startedAt != null && sameMinute(edit.at, stored.startedAt)) {
    delete edit.at
  }
  return edit
}

function bottleTimes(stored: TimedFeeding, edit: FeedingEdit, at: number): Partial<TimedFeeding> {
  const moved = stored.startedAt != null && at !== stored.at ? stored.startedAt + at - stored.at : undefined
  const start = edit.startedAt === undefined ? moved : edit.startedAt
  return { ...sentOf(edit, BOTTLE_FIELDS), ...(start !== undefined && bottleSpan(start, at)) }
}

/** A bottle lasts a day at most; else only its time is known. */
export const bottleSpan = (start: number | null, at: number) =>
  start !== null && start < at && at - start <= LONGEST_BOTTLE_MS
    ? { startedAt: start, endedAt: at }
    : { startedAt: null, endedAt: null }

function breastTimes(
  stored: TimedFeeding,
  edit: FeedingEdit,
  at: number,
  now: number,
): Partial<TimedFeeding> {
  const { startedAt, endedAt } = stored
  const length = sentOf(edit, ['durationMs'])
  if (endedAt != null) {
    if (startedAt != null && edit.durationMs === undefined) {
      return { endedAt: at, startedAt: startedAt + at - endedAt }
    }
    const durationMs = edit.durationMs ?? stored.durationMs
    return { endedAt: at, ...length, ...(durationMs != null && { startedAt: at - durationMs }) }
  }
  if (startedAt == null || edit.at === undefined || at === startedAt) return length
  return retimeBreast({ ...stored, ...length, ...sentOf(edit, ['side']) }, at, now)
}

function sentOf<F extends keyof FeedingEdit>(edit: FeedingEdit, fields: readonly F[]) {
  const sent: Partial<Pick<FeedingEdit, F>> = {}
  for (const field of fields) if (edit[field] !== undefined) sent[field] = edit[field]
  return sent
}

/** Whether both moments show the same minute on a clock. */
export const sameMinute = (a: number, b: number): boolean =>
  Math.floor(a / MINUTE_MS) === Math.floor(b / MINUTE_MS)

/** Whether both lengths read the same in minutes. */
export const sameRoundedMinute = (a: number | null | undefined, b: number | null | undefined): boolean =>
  a != null && b != null && Math.round(a / MINUTE_MS) === Math.round(b / MINUTE_MS)
