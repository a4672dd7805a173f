/** What a child is doing, or did last: walks, baths, time on the tummy, moods, and aids that it wears. */

import { clamp } from '../../../core/platform/numbers'
import { isRecord, listOf } from '../../../core/platform/outside'
import { HOUR_MS } from '../../../core/platform/spans'
import { isAirTummy, isRunningMark } from '../../rules/marks'
import { isWater } from '../../rules/meals'
import { isoOf, numberOf } from '../../rules/records'
import { activeWear, openWear } from '../../rules/wear'
import type { RowOf } from '../draft'
import { type Dated, latest, newest, newestFirst, oldestFirst, since } from './dated'

const LOOK_BACK_MS = 14 * 24 * HOUR_MS
/** A timer that has run for longer was forgotten. */
const RUNNING_MS = 6 * HOUR_MS

const LEAST_WALKS = 3
/** How much longer than known a walk can last. */
const STRETCH = 1.5
const ASK_AFTER_MS = { min: 2 * HOUR_MS, max: 5 * HOUR_MS, unknown: 3 * HOUR_MS }
const USUAL_WALK_MS = HOUR_MS

type Marks = readonly Dated<RowOf<'marks'>>[]

const ofKind = (marks: Marks, kind: string) => marks.filter(({ row }) => row.kind === kind)

/** The walk that goes on, and when to ask whether it has ended. */
export function runningWalk(marks: Marks) {
  const walks = ofKind(marks, 'walk')
  const last = newest(walks)
  if (!last || last.row.durationMs != null) return undefined
  return { walk: { id: last.row.id, at: last.row.at }, ask: walkEndGuess(walks, last.at) }
}

function walkEndGuess(walks: Marks, start: number): { at: number; guess: number } {
  const lengths = since(walks, start - LOOK_BACK_MS)
    .filter(({ at }) => at < start)
    .flatMap(({ row }) => numberOf(row.durationMs) || [])
    .filter((ms) => ms <= ASK_AFTER_MS.max)
    .sort((a, b) => a - b)
  const isKnown = lengths.length >= LEAST_WALKS
  const capMs = isKnown
    ? clamp(STRETCH * (lengths.at(-1) ?? 0), ASK_AFTER_MS.min, ASK_AFTER_MS.max)
    : ASK_AFTER_MS.unknown
  const typicalMs = isKnown ? (lengths[lengths.length >> 1] ?? 0) : USUAL_WALK_MS
  return { at: start + capMs, guess: start + Math.min(typicalMs, capMs) }
}

/** Timers of tummy time and activities that run. */
export const runningActivities = (marks: Marks, now: number) =>
  newestFirst(since(marks, now - RUNNING_MS).filter(({ row }) => isRunningMark(row))).map(
    ({ row: { id, kind, name, at, createdBy, by } }) => ({
      id,
      kind,
      name: name ?? null,
      at,
      createdBy: createdBy ?? null,
      by: by ?? null,
    }),
  )

/** The marks of aids that go on: the child wears them now, or makes a break. */
export function openWearMarks(marks: Marks, worn: unknown) {
  if (activeWear(listOf(worn).filter(isRecord)).length === 0) return []
  const rows = oldestFirst(ofKind(marks, 'wear')).map(({ row }) => row)
  return [...new Set(rows.flatMap(({ name }) => name || []))].flatMap((item) => {
    const open = openWear(rows, item)
    return open ? [{ id: open.id, at: open.at, item }] : []
  })
}

type Entries = {
  marks: Marks
  health: readonly Dated<RowOf<'health'>>[]
  pumpings: readonly Dated<RowOf<'pumpings'>>[]
  portions: readonly Dated<RowOf<'portions'>>[]
}

/** When each of these was last written down; what never was is left out. */
export function lastAtByKind({ marks, health, pumpings, portions }: Entries): Record<string, string> {
  const tummy = ofKind(marks, 'tummy').filter(({ row }) => !isAirTummy(row))
  const entries = {
    walk: ofKind(marks, 'walk'),
    bath: ofKind(marks, 'bath'),
    tummy,
    mood: ofKind(marks, 'mood'),
    health,
    pump: pumpings,
    water: portions.filter(({ row }) => isWater(row)),
    solids: portions.filter(({ row }) => !isWater(row)),
  }
  return Object.fromEntries(
    Object.entries(entries).flatMap(([kind, rows]) => {
      const at = isoOf(latest(rows))
      return at ? [[kind, at]] : []
    }),
  )
}
