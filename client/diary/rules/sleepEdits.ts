/**
 * What an edit makes of a child's sleeps. A tap on "awake" may come late, know the sleep by another id, or be sent
 * while another child is on the screen.
 */

import { MINUTE_MS } from '../../core/platform/spans.ts'
import { instantOf, isoOf, type Sleep } from './records.ts'

export type SleepEdit = {
  startedAt?: unknown
  /** Null lets the baby sleep on. */
  endedAt?: unknown
  /** A parent has just tapped that the baby woke up. */
  wake?: unknown
  cry?: unknown
}

type Stored = Sleep & { id: string }
type Patch = { startedAt: string | null; endedAt: string | null; wokeBy?: 'cry' | null }

/** A refusal with its status and text, or the sleep with what changes; null when nothing does. */
type Outcome<Row> =
  | { fail: [status: 404 | 409, key: 'err.sleepMissing' | 'err.sleeping' | 'err.sleepOrder'] }
  | { sleep: Row; patch: Patch }
  | null

export const isOpenSleep = ({ endedAt }: Sleep): boolean => !endedAt

/** It was begun while the clock of a phone was ahead: nobody knows when. */
export const isBegunAhead = ({ startedAt }: Sleep, now: number): boolean => instantOf(startedAt) > now

/** `sleeps` are those of all children, `babyId` is the child that the edit was sent for. */
export function sleepEdit<Row extends Stored>(
  sleeps: readonly Row[],
  { id, babyId }: { id: string; babyId: string },
  edit: SleepEdit,
  now: number,
): Outcome<Row> {
  const named = sleeps.find((sleep) => sleep.id === id)
  // A tap is about the child that sleeps, whichever one was open.
  if (named && (edit.wake || named.babyId === babyId)) {
    return edited(named, edit, sleeps.filter(isOf(named.babyId)), now)
  }
  if (named || !edit.wake || !edit.endedAt) return { fail: [404, 'err.sleepMissing'] }

  // Whatever sleep goes on is the one that has ended.
  const own = sleeps.filter(isOf(babyId))
  const open = own.find(isOpenSleep)
  const isOver = open && (isBegunAhead(open, now) || instantOf(open.startedAt) < instantOf(edit.endedAt))
  return isOver ? edited(open, edit, own, now) : null
}

const isOf = (babyId: unknown) => (sleep: Stored) => sleep.babyId === babyId

function edited<Row extends Stored>(
  sleep: Row,
  edit: SleepEdit,
  own: readonly Row[],
  now: number,
): Outcome<Row> {
  const isOpen = isOpenSleep(sleep)
  if (edit.wake && !isOpen) return null
  if (edit.endedAt === null && !isOpen) {
    if (own.some(isOpenSleep)) return { fail: [409, 'err.sleeping'] }
    if (own.some((other) => instantOf(other.startedAt) > instantOf(sleep.startedAt))) return null
  }

  const end = instantOf(edit.endedAt === undefined ? sleep.endedAt : edit.endedAt)
  // However short it was, the baby did sleep.
  const start = isOpen && isBegunAhead(sleep, now) && end ? end - MINUTE_MS : instantOf(sleep.startedAt)
  const startedAt = isoOf(edit.startedAt === undefined ? start : instantOf(edit.startedAt))
  const endedAt = isoOf(end)
  if (startedAt && endedAt && endedAt <= startedAt) return { fail: [409, 'err.sleepOrder'] }

  const isMoved = endedAt !== isoOf(instantOf(sleep.endedAt))
  const wokeBy = isMoved && isOpen && edit.cry ? 'cry' : null
  return { sleep, patch: { startedAt, endedAt, ...(isMoved && { wokeBy }) } }
}
