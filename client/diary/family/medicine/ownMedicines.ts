/** A parent's own medicines: what they are, on which days they were taken, and when to remind of them. */

import { diaryDayKey } from '../../../core/platform/days'
import { listOf, parseJson, recordOf, stringsOf } from '../../../core/platform/outside'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { sameJson } from '../../../core/sync/items'
import { medicineKey } from '../../../core/sync/medPlans'
import { addDays } from '../../rules/calendar'
import { instantOf } from '../../rules/records'
import { phoneTime } from '../phoneTime'
import { isMinuteOfDay } from './settings'

type OwnMedicine = { id: string; name: string }
/** By day, the ids of those that were taken. */
type Taken = Readonly<Record<string, readonly string[]>>
export type SelfMeds = {
  items: readonly OwnMedicine[]
  taken: Taken
  /** The minute of the day. */
  remind?: number
}
/** A medicine that was ticked on the widget, or whose tick was taken back. */
export type SelfMedMark = { name: string; at: string; on: boolean }

const SELF_MEDS = 'nuvika.self.meds'
const KEPT_DAYS = 14
const DAYS = [0, 1, 2]

function recentDays(taken: Taken, now: number): Taken {
  const oldest = addDays(diaryDayKey(now), -KEPT_DAYS)
  return Object.fromEntries(Object.entries(taken).filter(([day, ids]) => day > oldest && ids.length > 0))
}

function parseSelfMeds(text: string | null, now: number): SelfMeds {
  const { items, taken, remind } = recordOf(parseJson(text))
  const days = Object.entries(recordOf(taken)).map(([day, ids]) => [day, stringsOf(ids)])
  return {
    items: listOf(items).flatMap((item) => {
      const { id, name } = recordOf(item)
      return typeof id === 'string' && typeof name === 'string' ? { id, name } : []
    }),
    taken: recentDays(Object.fromEntries(days), now),
    ...(isMinuteOfDay(remind) && { remind }),
  }
}

export const readSelfMeds = (now = Date.now()): SelfMeds => parseSelfMeds(safeGet(SELF_MEDS), now)

export const takenOn = ({ items, taken }: SelfMeds, day: string): string[] =>
  items.filter(({ id }) => taken[day]?.includes(id)).map(({ name }) => name)

/** When to remind in the next three days, and of which medicines. */
export function selfMedTimes(
  items: SelfMeds['items'],
  taken: Taken,
  remind: number | undefined,
  now: number,
): { at: number; names: string[] }[] {
  if (remind === undefined) return []
  return DAYS.flatMap((later) => {
    const day = addDays(diaryDayKey(now), later)
    const at = phoneTime(day, remind)
    const names = items.filter(({ id }) => !taken[day]?.includes(id)).map(({ name }) => name)
    return at > now && names.length > 0 ? { at, names } : []
  })
}

const byTime = (one: SelfMedMark, other: SelfMedMark) => instantOf(one.at) - instantOf(other.at)

export function mergeSelfMedMarks(store: SelfMeds, marks: readonly SelfMedMark[], now: number): SelfMeds {
  const taken = new Map(Object.entries(store.taken))
  for (const { name, at, on } of [...marks].sort(byTime)) {
    const item = store.items.find((own) => medicineKey(own.name) === medicineKey(name))
    if (!item) continue
    const day = diaryDayKey(instantOf(at))
    const others = (taken.get(day) ?? []).filter((id) => id !== item.id)
    taken.set(day, on ? [...others, item.id] : others)
  }
  const merged = recentDays(Object.fromEntries(taken), now)
  return sameJson(merged, store.taken) ? store : { ...store, taken: merged }
}

const markIn = (value: unknown): SelfMedMark[] => {
  const { name, at, on } = recordOf(value)
  return typeof name === 'string' &&
    typeof at === 'string' &&
    !Number.isNaN(instantOf(at)) &&
    typeof on === 'boolean'
    ? [{ name, at, on }]
    : []
}

/**
 * Takes over what was ticked on the widget. Fails when it isn't certain that the marks are kept: the widget then
 * holds on to them.
 */
export function saveSelfMedMarks(marks: readonly unknown[], now = Date.now()): SelfMeds {
  if (marks.length === 0) return readSelfMeds(now)
  const store = parseSelfMeds(localStorage.getItem(SELF_MEDS), now)
  const merged = mergeSelfMedMarks(store, marks.flatMap(markIn), now)
  if (merged === store) return store
  const text = JSON.stringify(merged)
  safeSet(SELF_MEDS, text)
  if (safeGet(SELF_MEDS) !== text) throw new Error('self meds not saved')
  return merged
}
