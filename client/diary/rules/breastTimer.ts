/**
 * A breast feeding that is timed live. It runs while `resumedAt` is set, and `durationMs` holds what was
 * counted before. A timer that nobody stops counts three hours and no more.
 */

import { clamp } from '../../core/platform/numbers.ts'
import { HOUR_MS, MINUTE_MS } from '../../core/platform/spans.ts'
import { type Feeding, instantOf, isoOf, numberOf, type Side } from './records.ts'

export const BREAST_SEGMENT_MAX_MS = 3 * HOUR_MS

const LOOK_BACK_MS = 14 * 24 * HOUR_MS
const LEAST_FEEDINGS = 5
/** How much longer than known a feeding can last. */
const STRETCH = 1.5
const ASK_AFTER_MS = { min: HOUR_MS, max: 3 * HOUR_MS, unknown: 90 * MINUTE_MS }

const TIME_FIELDS = ['startedAt', 'endedAt', 'resumedAt', 'at'] as const
type TimeField = (typeof TIME_FIELDS)[number]

/** A feeding whose times are moments, in milliseconds. */
export type TimedFeeding = Omit<Feeding, TimeField> & {
  at: number
  startedAt?: number | null
  endedAt?: number | null
  resumedAt?: number | null
}

type SideTotals = { leftMs: number | null; rightMs: number | null }
type BreastAction = 'pause' | 'resume' | 'finish' | 'reopen' | 'switch'
/** A refusal with its status and text, or the fields to write; none when nothing changes. */
type Outcome =
  | { fail: [status: number, key: 'err.entryMissing' | 'err.feedingOpen'] }
  | { patch: Partial<TimedFeeding> | null }

type OtherFeedings = {
  /** Whether another breast feeding of the baby is open. */
  open: () => boolean
  /** Whether the baby has another feeding after a moment. */
  newer: (than: number) => boolean
}

const UNCHANGED: Outcome = { patch: null }

export const otherSide = (side: unknown): 'l' | 'r' | null => (side === 'l' ? 'r' : side === 'r' ? 'l' : null)

/** `sentAt` is when the parent tapped, `sentSide` the side to change to. */
export function breastAction(
  feeding: TimedFeeding | null | undefined,
  action: BreastAction,
  now: number,
  sentAt: number | null | undefined,
  sentSide: Side | null | undefined,
  others: OtherFeedings,
): Outcome {
  if (feeding?.kind !== 'breast') return { fail: [404, 'err.entryMissing'] }
  if (action === 'reopen') return reopened(feeding, now, sentAt ?? now, others)
  if (feeding.endedAt != null) return UNCHANGED

  const { startedAt, resumedAt } = feeding
  const countedMs = feeding.durationMs ?? 0
  const earliest = action === 'finish' && startedAt != null ? startedAt + countedMs : (resumedAt ?? startedAt)
  const at = Math.min(now, Math.max(earliest ?? now, sentAt ?? now))
  const end = resumedAt == null ? at : Math.min(at, resumedAt + BREAST_SEGMENT_MAX_MS)
  const segmentMs = resumedAt == null ? 0 : Math.max(0, end - resumedAt)
  const durationMs = countedMs + segmentMs

  if (action === 'resume') return resumedAt == null ? { patch: { resumedAt: at } } : UNCHANGED
  if (action === 'switch') {
    const side = otherSide(feeding.side)
    if (!side || sentSide === feeding.side) return UNCHANGED
    const sides = splitSides(feeding, durationMs, segmentMs, true)
    return { patch: { side, durationMs, resumedAt: resumedAt == null ? null : at, ...sides } }
  }
  const paused = { durationMs, resumedAt: null, ...splitSides(feeding, durationMs, segmentMs, false) }
  if (action !== 'finish') return { patch: paused }
  // Begun while the clock of a phone was ahead, it would end before its start.
  const begun = startedAt != null && startedAt > end ? { startedAt: end - durationMs } : {}
  return { patch: { ...paused, ...begun, endedAt: end, at: end } }
}

/** A feeding goes on, unless another one came after it. */
function reopened(feeding: TimedFeeding, now: number, sentAt: number, others: OtherFeedings): Outcome {
  const { endedAt, startedAt, at } = feeding
  if (endedAt == null) return UNCHANGED
  if (others.open()) return { fail: [409, 'err.feedingOpen'] }
  if (others.newer(endedAt)) return UNCHANGED
  const resumedAt = Math.min(now, Math.max(endedAt, sentAt))
  return { patch: { endedAt: null, at: startedAt ?? at, resumedAt } }
}

/** The sides are told apart from the first change on: all before it belongs to the side that is left. */
export function splitSides(
  { side, leftMs = null, rightMs = null }: Pick<TimedFeeding, 'side' | 'leftMs' | 'rightMs'>,
  totalMs: number,
  segmentMs: number,
  isSwitching: boolean,
): SideTotals {
  if (side !== 'l' && side !== 'r') return { leftMs, rightMs }
  const isTracked = leftMs !== null || rightMs !== null
  if (!isTracked && !isSwitching) return { leftMs, rightMs }
  const addedMs = isTracked ? segmentMs : totalMs
  return {
    leftMs: (leftMs ?? 0) + (side === 'l' ? addedMs : 0),
    rightMs: (rightMs ?? 0) + (side === 'r' ? addedMs : 0),
  }
}

type OpenFeeding = Pick<
  TimedFeeding,
  'startedAt' | 'resumedAt' | 'durationMs' | 'side' | 'leftMs' | 'rightMs'
>

/** Moves the start of an open feeding. */
export function retimeBreast(feeding: OpenFeeding, startedAt: number, now: number) {
  const laterMs = startedAt - (feeding.startedAt ?? startedAt)
  const countedMs = feeding.durationMs ?? 0
  const isPaused = feeding.resumedAt == null
  const durationMs = isPaused ? Math.max(0, countedMs - laterMs) : countedMs
  return {
    startedAt,
    resumedAt: feeding.resumedAt == null ? null : Math.min(now, feeding.resumedAt + laterMs),
    durationMs,
    ...sidesChangedBy(durationMs - countedMs, feeding),
  }
}

/** What the side lacks is taken from the other one. */
function sidesChangedBy(ms: number, { side, leftMs = null, rightMs = null }: OpenFeeding): SideTotals {
  const isTracked = leftMs !== null || rightMs !== null
  if (!isTracked || (side !== 'l' && side !== 'r')) return { leftMs, rightMs }
  const [own, other] = side === 'l' ? [leftMs ?? 0, rightMs ?? 0] : [rightMs ?? 0, leftMs ?? 0]
  const changed = own + ms
  const ownMs = Math.max(0, changed)
  const otherMs = Math.max(0, other + Math.min(0, changed))
  return side === 'l' ? { leftMs: ownMs, rightMs: otherMs } : { leftMs: otherMs, rightMs: ownMs }
}

/** The stored feeding with its times as moments; what nobody can read is null. */
export function timedFeeding(feeding: Feeding): TimedFeeding {
  const momentOf = (time: unknown) => {
    const instant = instantOf(time)
    return Number.isNaN(instant) ? null : instant
  }
  return {
    ...feeding,
    at: instantOf(feeding.at),
    startedAt: momentOf(feeding.startedAt),
    endedAt: momentOf(feeding.endedAt),
    resumedAt: momentOf(feeding.resumedAt),
    durationMs: numberOf(feeding.durationMs),
    leftMs: numberOf(feeding.leftMs),
    rightMs: numberOf(feeding.rightMs),
  }
}

/** The record as it is stored: its moments as texts. */
export function timeFieldsToIso<R extends Partial<Record<TimeField, number | string | null>>>(
  record: R,
): Omit<R, TimeField> & Partial<Record<TimeField, string | null>> {
  const times: Partial<Record<TimeField, string | null>> = {}
  for (const field of TIME_FIELDS) {
    const time = record[field]
    if (time !== undefined) times[field] = typeof time === 'number' ? isoOf(time) : time
  }
  return { ...record, ...times }
}

/** When to ask whether a feeding still goes on, and when it has probably ended. */
export function breastEndGuess(
  feeding: Pick<Feeding, 'startedAt' | 'resumedAt' | 'durationMs'>,
  history: readonly Pick<Feeding, 'at' | 'kind' | 'durationMs' | 'endedAt'>[],
): { at: number; guess: number } {
  const countedMs = feeding.durationMs ?? 0
  const resumedAt = feeding.resumedAt ? instantOf(feeding.resumedAt) : null
  const start = feeding.startedAt
    ? instantOf(feeding.startedAt)
    : resumedAt === null
      ? 0
      : resumedAt - countedMs
  const lengths = history
    .filter(({ kind, endedAt, at }) => {
      const instant = instantOf(at)
      return kind === 'breast' && endedAt && instant < start && instant >= start - LOOK_BACK_MS
    })
    .flatMap(({ durationMs }) => durationMs ?? [])
    .filter((ms) => ms > 0 && ms <= BREAST_SEGMENT_MAX_MS)
    .sort((a, b) => a - b)
  const isKnown = lengths.length >= LEAST_FEEDINGS
  const capMs = isKnown
    ? clamp(STRETCH * (lengths.at(-1) ?? 0), ASK_AFTER_MS.min, ASK_AFTER_MS.max)
    : ASK_AFTER_MS.unknown
  if (resumedAt === null) return { at: start + countedMs + capMs, guess: start + countedMs }
  const typicalMs = (isKnown && lengths[lengths.length >> 1]) || capMs / STRETCH
  return {
    at: resumedAt + Math.max(0, capMs - countedMs),
    guess: resumedAt + Math.max(0, Math.min(typicalMs, capMs) - countedMs),
  }
}
