/** For which medicines of which child the family wants to be reminded, and how. */

import { isRecord, listOf, parseJson } from '../../../core/platform/outside'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { sameJson } from '../../../core/sync/items'

/** After how many hours the next dose may be called for. */
export const DOSE_EVERY_HOURS = [4, 6, 8, 12] as const

type Medicine = {
  baby: string
  /** The key of its name. */
  med: string
  name: string
}
export type DoseReminder = Medicine &
  (
    | { mode: 'daily' /** The minute of the day. */; at: number }
    | { mode: 'every'; hours: (typeof DOSE_EVERY_HOURS)[number] }
    /** At the times of the child's plan. */
    | { mode: 'plan' }
  )

const DOSE_REMINDERS = 'nuvika.notify.dose'
const DAY_MINUTES = 1_440

export const isMinuteOfDay = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) < DAY_MINUTES

function reminderIn(value: unknown): DoseReminder | undefined {
  if (!isRecord(value)) return undefined
  const { baby, med, mode, at } = value
  if (typeof baby !== 'string' || !baby || typeof med !== 'string' || !med) return undefined
  const medicine = { baby, med, name: typeof value.name === 'string' && value.name ? value.name : med }
  if (mode === 'plan') return { ...medicine, mode }
  if (mode === 'daily') return isMinuteOfDay(at) ? { ...medicine, mode, at } : undefined
  const hours = DOSE_EVERY_HOURS.find((choice) => choice === value.hours)
  return mode === 'every' && hours ? { ...medicine, mode, hours } : undefined
}

/** Each medicine of a child once: what was set last holds. */
export function parseDoseReminders(text: string | null): DoseReminder[] {
  const reminders = new Map<string, DoseReminder>()
  for (const value of listOf(parseJson(text))) {
    const reminder = reminderIn(value)
    if (reminder) reminders.set(JSON.stringify([reminder.baby, reminder.med]), reminder)
  }
  return [...reminders.values()]
}

export const readDoseReminders = () => parseDoseReminders(safeGet(DOSE_REMINDERS))

/** What was set anew in the meantime stays. */
export function dropDoseReminders(stale: readonly DoseReminder[]): void {
  const left = readDoseReminders().filter((reminder) => !stale.some((gone) => sameJson(gone, reminder)))
  if (left.length > 0) safeSet(DOSE_REMINDERS, JSON.stringify(left))
  else safeRemove(DOSE_REMINDERS)
}
