/**
 * The rows of the family's diary, as its rules read them, and how their times are read. Rows come from
 * many phones and from imports: any field may be missing, and a time may be one that nobody can read.
 */

import { parseDay } from '../../core/platform/days.ts'
import { isRecord } from '../../core/platform/outside.ts'
import { MINUTE_MS } from '../../core/platform/spans.ts'

/** The clocks of a family's phones differ a little. */
export const CLOCKS_DIFFER_MS = 30 * MINUTE_MS

/** An ISO text, with the offset of the phone that wrote it. */
export type Time = string | null

type Row = {
  id?: string
  babyId?: string | null
  createdAt?: Time
  note?: string | null
  photoId?: string | null
}

export type Side = 'l' | 'r' | 'both'
export type Milk = 'formula' | 'breast'

export type Feeding = Row & {
  kind?: 'bottle' | 'breast'
  /** When it counts: the end of a breast feeding, or its start while it goes on. */
  at?: Time
  startedAt?: Time
  endedAt?: Time
  /** Since when the breast timer runs; null while it is paused. */
  resumedAt?: Time
  durationMs?: number | null
  side?: Side | null
  leftMs?: number | null
  rightMs?: number | null
  amountMl?: number | null
  waterMl?: number | null
  milk?: Milk | null
  via?: 'tube' | null
  formulaWasteMl?: number | null
  formulaStockId?: string | null
  auto?: boolean | null
}

export type Sleep = Row & {
  startedAt?: Time
  /** Null while the baby sleeps. */
  endedAt?: Time
  /** What the parent said it was. */
  kind?: 'night' | 'day' | null
  nightWakes?: number | null
}

export type Diaper = Row & {
  at?: Time
  kind?: 'wet' | 'dirty' | 'both'
  potty?: boolean | null
  bare?: boolean | null
  color?: string | null
  texture?: string | null
}

/** Solid food or water that was eaten at one time. */
export type Portion = Row & {
  at?: Time
  food?: string
  foodKey?: string | null
  /** Portions of one dish share it. */
  mealId?: string | null
  halfSpoons?: number | null
  spoon?: 'tsp' | 'tbsp' | null
  grams?: number | null
}

/** A child on the scale, or measured. */
export type Weight = Row & {
  at?: Time
  grams?: number | null
  heightMm?: number | null
  headMm?: number | null
}

export type Pumping = Row & {
  at?: Time
  leftMl?: number | null
  rightMl?: number | null
  totalMl?: number | null
  durationMs?: number | null
}

/** A bath, a walk, time on the tummy, a mood and the like. */
export type Mark = Row & {
  at?: Time
  kind?: 'bath' | 'tummy' | 'mood' | 'walk' | 'exercise' | 'wear' | 'activity' | 'meal'
  durationMs?: number | null
  name?: string | null
  mood?: string | null
  cause?: string | null
}

/** A food that was new to the child, and how it took it. */
export type Solid = Row & {
  at?: Time
  food?: string
  foodKey?: string | null
  reactionAt?: Time
  reactionText?: string | null
  okAt?: Time
  /** It was eaten before the diary began. */
  earlier?: boolean | null
}

export type Vaccination = Row & {
  /** A day key. */
  at?: string
  name?: string
  planKey?: string | null
  planned?: boolean | null
  series?: string | null
  reaction?: string | null
}

/** A temperature, a medicine that was given, or a symptom. */
export type HealthEntry = Row & {
  at?: Time
  kind?: 'temp' | 'med' | 'symptom'
  /** In tenths of a degree Celsius. */
  tempTenths?: number | null
  place?: string | null
  medName?: string | null
  medRef?: string | null
  doseText?: string | null
  everyHours?: number | null
  untilAt?: Time
  /** The time of the plan that a dose was given for, such as 09:00. */
  slot?: string | null
  symptom?: string | null
  symptomRef?: string | null
  illRef?: string | null
  spitAmount?: string | null
  spitTexture?: string | null
}

/** Breast milk in the fridge or the freezer. */
export type StashPortion = Row & {
  amountMl?: number | null
  place?: 'fridge' | 'freezer'
  status?: 'stored' | 'used' | 'discarded'
  pumpedAt?: Time
  thawedAt?: Time
  closedAt?: Time
  feedingId?: string | null
  label?: string | null
}

/** Something to do, to buy, or to ask the doctor. */
export type Todo = Row & {
  text?: string
  kind?: 'do' | 'buy' | 'ask'
  /** A day key. */
  due?: string | null
  repeat?: 'day' | 'week' | 'fortnight' | 'month' | null
  /** Such as 18:30: then it reminds by itself. */
  time?: string | null
  createdBy?: string
  doneBy?: string | null
  doneAt?: Time
  deletedAt?: Time
}

/** What a member of the family leaves for the others. */
export type Note = Row & {
  text?: string
  createdBy?: string
  /** When each member first read it. */
  seen?: Readonly<Record<string, string>>
  deletedAt?: Time
}

/** What is planned for a child, as it is stored: fields that the service adds stay as they are. */
export type Plan = { babyId: string; [field: string]: unknown }

export const isPlan = (value: unknown): value is Plan => isRecord(value) && typeof value.babyId === 'string'

/** The kinds of rows whose fields the rules know. */
export type KnownRows = {
  feedings: Feeding
  sleeps: Sleep
  diapers: Diaper
  stash: StashPortion
  weights: Weight
  pumpings: Pumping
  marks: Mark
  portions: Portion
  solids: Solid
  vaccinations: Vaccination
  health: HealthEntry
  todos: Todo
  notes: Note
}

/** The number that a field holds. Another member of the family may have written anything there. */
export const numberOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null

/** The moment that a text names, in milliseconds; not a number when there is none or nobody can read it. */
export function instantOf(time: unknown): number {
  if (typeof time !== 'string') return Number.NaN
  // Most times are in UTC, and a child has thousands of them: no clock needs to be asked.
  return time.endsWith('Z') ? Date.parse(time) : parseDay(time).getTime()
}

/** The rows whose time can be read, oldest first. Rows of one moment follow their texts, then their ids. */
export function inOrder<T extends { id?: string }>(rows: readonly T[], timeOf: (row: T) => unknown): T[] {
  return rows
    .map((row) => ({ row, text: String(timeOf(row)), instant: instantOf(timeOf(row)) }))
    .filter(({ instant }) => !Number.isNaN(instant))
    .sort((a, b) => a.instant - b.instant || byText(a.text, b.text) || byText(a.row.id ?? '', b.row.id ?? ''))
    .map(({ row }) => row)
}

/** Plain order of texts, the same on every phone. */
export const byText = (a: string, b: string): number => Number(a > b) - Number(a < b)

/** The text of a moment; null when it is none. */
export function isoOf(instant: number): string | null {
  const date = new Date(instant)
  return Number.isNaN(date.getTime()) ? null : date.toISOString()
}
