/** A baby is held upright after a feeding: the timer for it, and the alarm that says when the time is up. */

import { isNative, platform } from '../../../core/platform/app'
import { nativeCall, UNSUPPORTED } from '../../../core/platform/native/call'
import { NotificationIdRanges } from '../../../core/platform/noticeIds'
import { LocalNotifications } from '../../../core/platform/notifications'
import { isRecord, parseJson } from '../../../core/platform/outside'
import { isPaused } from '../../../core/platform/pause'
import { isRecent, MINUTE_MS } from '../../../core/platform/spans'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { durationLabel } from '../../../core/text/labels'
import { currentLang } from '../../../core/text/lookup'
import { type DiaryTextKey, diaryText, loadDiaryTexts } from '../../texts'
import { type FamilyWork, familyJobs } from '../familyWork'
import { answered, setNotices } from './setNotices'

/** When the parent began, and what else the screen notes with it. */
export type UprightTimer = { at: number; [note: string]: unknown }

const UPRIGHT = 'nuvika.upright'
const LONGEST_MS = 60 * MINUTE_MS

const text = (key: DiaryTextKey, values?: Record<string, unknown>) => diaryText(currentLang, key, values)

// ---- The timer ----

/** Older versions kept nothing but the time. */
export function readUpright(): UprightTimer | undefined {
  const stored = parseJson(safeGet(UPRIGHT))
  const timer = typeof stored === 'number' ? { at: stored } : stored
  return isTimer(timer) ? timer : undefined
}

const isTimer = (value: unknown): value is UprightTimer => isRecord(value) && Number.isFinite(value.at)

/** Since when the baby is held, unless the timer was forgotten. */
export function uprightStartedAt(now = Date.now()): number | undefined {
  const timer = readUpright()
  return timer && isRecent(timer.at, LONGEST_MS, now) ? timer.at : undefined
}

export function setUpright(timer: UprightTimer | undefined): void {
  if (timer) safeSet(UPRIGHT, JSON.stringify(timer))
  else safeRemove(UPRIGHT)
  dispatchEvent(new Event('nuvika:upright'))
}

// ---- The alarm ----

/** After how many minutes it rings; nothing when nobody wants it to. */
export function uprightAlarmMinutes(): number | undefined {
  const minutes = Number(safeGet('nuvika.uprightAlarm'))
  return Number.isFinite(minutes) && minutes > 0 ? minutes : undefined
}

export const uprightAlarmKind = (): 'vibrate' | 'sound' =>
  safeGet('nuvika.uprightKind') === 'vibrate' ? 'vibrate' : 'sound'

/** Android gives each way to ring a channel of its own. */
export async function uprightChannel(): Promise<string | undefined> {
  if (platform() !== 'android') return undefined
  const name = text('set.uprightAlarm')
  if (uprightAlarmKind() === 'vibrate') {
    const id = 'uprightVibrate'
    const channel = { id, name: `${name}: ${text('set.uprightVibrate')}` }
    if ((await nativeCall('NuvikaWidget', 'vibrateChannel', channel)) !== UNSUPPORTED) return id
  }
  await LocalNotifications.createChannel({
    id: 'upright',
    name,
    importance: 4,
    visibility: 1,
    vibration: true,
  })
  return 'upright'
}

async function scheduleUprightAlarm(id: number, at: number, minutes: number, work: FamilyWork) {
  await work.step(() => loadDiaryTexts())
  const channelId = await work.step(() => answered(uprightChannel()))
  const alarm = {
    id,
    title: text('upright.alarm', { d: durationLabel(minutes * MINUTE_MS) }),
    body: text('upright.alarmNote'),
    schedule: { at: new Date(at), allowWhileIdle: true },
    group: 'upright',
    ...(channelId && { channelId }),
  }
  await setNotices('upright', [alarm], work)
}

/** A timer that is stopped at once must not be overtaken by its own beginning. */
const oneByOne = familyJobs('Сигнал «Столбиком» не поставился:')

/** Sets the alarm for a timer that began then; without one, takes it back. */
export async function updateUprightAlarm(startedAt?: number): Promise<void> {
  if (!isNative()) return
  await oneByOne(async (work) => {
    const minutes = uprightAlarmMinutes()
    const at = startedAt === undefined || !minutes ? 0 : startedAt + minutes * MINUTE_MS
    if (minutes && at > Date.now() && !isPaused()) {
      await scheduleUprightAlarm(NotificationIdRanges.upright.from, at, minutes, work)
    } else await setNotices('upright', [], work)
  })
}

/** The family's pause has begun or ended. */
export const heedPause = () => updateUprightAlarm(uprightStartedAt())

export async function clearUprightAlarm(): Promise<void> {
  if (!readUpright()) return
  setUpright(undefined)
  await updateUprightAlarm()
}
