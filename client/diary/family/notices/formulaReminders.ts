/** While a baby moves to another formula: each day how much of it to give, and then how the baby takes it. */

import { diaryDayKey } from '../../../core/platform/days'
import { NotificationIdRanges } from '../../../core/platform/noticeIds'
import { parseJson, recordOf } from '../../../core/platform/outside'
import { isPaused } from '../../../core/platform/pause'
import { safeGet } from '../../../core/platform/storage'
import { currentLang, translate } from '../../../core/text/lookup'
import { addDays, dayCount, minutesOf } from '../../rules/calendar'
import { type PlannedFormula, switchDay, switchEndDay } from '../../rules/formulaSwitch'
import { type DiaryTextKey, diaryText } from '../../texts'
import { phoneTime } from '../phoneTime'
import { scheduler } from './scheduler'
import { setNotices } from './setNotices'

type FormulaReminder = { id: number; at: number; body: string }
/** Whether the family has entered a day already. */
type IsDone = (day: string) => boolean

const MOST_DAYS = 100

const text = (key: DiaryTextKey, values?: Record<string, unknown>) => diaryText(currentLang, key, values)

/** The child whose formula reminders are wanted. */
export function readFormulaRemind(): { baby?: string } {
  const { baby } = recordOf(parseJson(safeGet('nuvika.notify.formula')))
  return typeof baby === 'string' ? { baby } : {}
}

/** How much of a bottle is the new formula, in percent. */
export function formulaShareKey(share: number | null): DiaryTextKey {
  if (share === 25 || share === 50 || share === 75) return `formula.share${share}`
  return 'formula.shareDoctor'
}

export function planFormulaReminders(
  item: PlannedFormula | undefined,
  time: string | undefined,
  isDone: IsDone,
  now: number,
): FormulaReminder[] {
  if (!item?.sw || item.to || !time) return []
  const gone = Math.max(0, dayCount(item.from, diaryDayKey(now)) - 1)
  const count = Math.min(MOST_DAYS, dayCount(item.from, switchEndDay(item)))
  return Array.from({ length: Math.max(0, count - gone) }, (_, index) => gone + index).flatMap((index) => {
    const day = addDays(item.from, index)
    const at = phoneTime(day, minutesOf(time))
    if (at <= now || isDone(day)) return []
    return { id: NotificationIdRanges.formula.from + index, at, body: bodyOn(item, day) }
  })
}

function bodyOn(item: PlannedFormula, day: string): string {
  const step = switchDay(item, day)
  if (!step) return text('formula.watchAsk')
  const first = text('formula.step', { n: step.n, of: step.of })
  return translate('a11y.followed', { first, next: text(formulaShareKey(step.share)) })
}

type Given = [childId: string, item: PlannedFormula | undefined, time: string | undefined, isDone: IsDone]

export const queueFormulaReminders = scheduler(
  'formula',
  'Напоминания смеси:',
  async (work, ...[childId, item, time, isDone]: Given) => {
    const { baby = childId } = readFormulaRemind()
    if (baby !== childId) return
    const reminders = isPaused() ? [] : planFormulaReminders(item, time, isDone, Date.now())
    const notices = reminders.map(({ id, at, body }) => ({
      id,
      title: item?.name || text('milk.formula'),
      body,
      schedule: { at: new Date(at), allowWhileIdle: true },
    }))
    await setNotices('formula', notices, work)
  },
)
