/** What the widget is told of doses, so that it can remind of the next one by itself when one is given there. */

import { diaryDayKey, nextDayStart } from '../../../core/platform/days'
import { NotificationIdRanges } from '../../../core/platform/noticeIds'
import { recordOf } from '../../../core/platform/outside'
import { instantOf } from '../../rules/records'
import type { PlacedNotice } from '../notices/setNotices'
import {
  amountAt,
  type ChildNames,
  doseTexts,
  type PlannedDose,
  plannedMedicine,
  recordOfMedicine,
} from './doses'
import { type SelfMeds, takenOn } from './ownMedicines'
import type { Plans, Records } from './records'
import type { DoseReminder } from './settings'

export type DoseFacts = {
  doses: readonly PlannedDose[]
  settings: readonly DoseReminder[]
  records: Records
  plans: Plans
  names?: ChildNames
  now: number
}

/**
 * A notice without a time gives NaN, which equals no dose's time and comes before no midnight, so
 * it drops out of both groups that compare times.
 */
const ringsAt = ({ schedule }: PlacedNotice) => Number(schedule?.at)
const textsOf = ({ title, body, extra }: PlacedNotice) => ({ title, body, extra })

export function doseWidgetGroup(
  notices: readonly PlacedNotice[],
  { doses, settings, records, plans, names, now }: DoseFacts,
): object[] {
  // With a time, finds the notice of that one dose. Without one, the first notice of the child's
  // medicine will do, whenever it rings.
  const noticeOf = ({ baby, med }: DoseReminder | PlannedDose, at?: number) =>
    notices.find((notice) => {
      const told = recordOf(notice.extra)
      return told.baby === baby && told.med === med && (at === undefined || ringsAt(notice) === at)
    })

  // Only doses that ring before the next midnight and have a notice are told, as the widget needs
  // its id. Those of mode 'every' are left to `repeated`. A planned dose also drops out when its
  // setting or its medicine's plan is gone.
  const today = doses.flatMap((dose) => {
    const { baby, med, at } = dose
    const id = noticeOf(dose, at)?.id
    if (id === undefined || dose.mode === 'every' || at >= nextDayStart(now)) return []
    if (dose.mode === 'daily') return { kind: 'doseDay', id, baby, med, at }
    const setting = settings.find((one) => one.baby === baby && one.med === med)
    const times = setting && plannedMedicine(setting, plans, now)?.times
    return times ? { kind: 'dosePlan', id, baby, med, at, time: dose.time, times } : []
  })

  const used = new Set(notices.map(({ id }) => id))
  // Each id handed out is marked as used at once, or two medicines without a notice would get the
  // same one and replace each other.
  const freeId = () => {
    let id = NotificationIdRanges.dose.from + notices.length
    while (used.has(id)) id++
    used.add(id)
    return id
  }
  // Unlike the doses above, these are told even with no notice waiting, with texts made here, so
  // that the widget has what it needs to set the next one. For syrup every 6 hours it gets `hours:
  // 6` and, with no last day, `untilAt: null`.
  const repeated = settings.flatMap((setting) => {
    const record = recordOfMedicine(setting, records)
    if (setting.mode !== 'every' || !record) return []
    const { baby, med, hours } = setting
    const notice = noticeOf(setting)
    const name = record.medName.trim()
    const dose = amountAt(setting, record, plans, now)
    const until = instantOf(record.untilAt)
    return {
      kind: 'dose',
      id: notice?.id ?? freeId(),
      ...{ baby, med, hours },
      untilAt: Number.isNaN(until) ? null : until,
      n: notice
        ? textsOf(notice)
        : { ...doseTexts({ baby, name, dose, hours }, names), extra: { baby, med, name, dose } },
    }
  })
  return [...today, ...repeated]
}

/** The parent's own medicines that are called for today. */
export const ownWidgetGroup = (notices: readonly PlacedNotice[], own: SelfMeds, now: number): object[] =>
  notices
    .filter((notice) => recordOf(notice.extra).self === true && ringsAt(notice) < nextDayStart(now))
    .map((notice) => ({
      kind: 'self',
      id: notice.id,
      at: ringsAt(notice),
      meds: own.items.map(({ name }) => name),
      taken: takenOn(own, diaryDayKey(ringsAt(notice))),
      n: textsOf(notice),
    }))
