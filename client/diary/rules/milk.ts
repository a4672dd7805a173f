/** How long stored breast milk keeps, and what happens when it is poured together or taken from. */

import { clamp } from '../../core/platform/numbers.ts'
import { DAY_MS } from '../../core/platform/spans.ts'
import { instantOf, type StashPortion, type Time } from './records.ts'

export const MILK_KEEP_MS = { fridge: 4 * DAY_MS, freezer: 180 * DAY_MS }
export const THAWED_KEEP_MS = DAY_MS
export const STASH_ML_MAX = 1_000
/** What is left of a portion is thrown away with it when it is less. */
const LEAST_REST_ML = 5

type Stored = Pick<StashPortion, 'place' | 'pumpedAt' | 'thawedAt'>

/** Until when a portion keeps. Thawing gives it a day, but never more than the freezer would have. */
export function stashExpiresAt({ place, pumpedAt, thawedAt }: Stored): number {
  const pumped = instantOf(pumpedAt)
  if (place === 'freezer') return pumped + MILK_KEEP_MS.freezer
  if (!thawedAt) return pumped + MILK_KEEP_MS.fridge
  return Math.min(instantOf(thawedAt) + THAWED_KEEP_MS, pumped + MILK_KEEP_MS.freezer)
}

export function takeFromStash(amountMl: number, askedMl: number): { taken: number; left: number } {
  const taken = clamp(Math.round(askedMl), 0, amountMl)
  const left = amountMl - taken
  return left < LEAST_REST_ML ? { taken: amountMl, left: 0 } : { taken, left }
}

/** The portions poured together; nothing when they don't stand in one place. */
export function mergeStashPortions(portions: readonly StashPortion[]) {
  const [first, second] = portions
  if (!first || !second || portions.some(({ place }) => place !== first.place)) return null
  return {
    amountMl: portions.reduce((sum, { amountMl }) => sum + (amountMl ?? 0), 0),
    place: first.place,
    pumpedAt: earliest(portions.map(({ pumpedAt }) => pumpedAt)),
    thawedAt: portions.some(({ thawedAt }) => thawedAt) ? earliest(portions.map(thawedAtLatest)) : null,
    label: portions.find(({ label }) => label)?.label ?? null,
  }
}

/** When the milk was thawed, or when it would have been to end as it does: so no part of it outlives its own time. */
function thawedAtLatest(portion: StashPortion): Time | undefined {
  if (portion.thawedAt) return portion.thawedAt
  const end = stashExpiresAt(portion)
  return Number.isNaN(end) ? null : new Date(end - THAWED_KEEP_MS).toISOString()
}

function earliest(times: (Time | undefined)[]): Time {
  const readable = times.flatMap((time) => (time && !Number.isNaN(instantOf(time)) ? time : []))
  return readable.sort((one, other) => instantOf(one) - instantOf(other))[0] ?? null
}
