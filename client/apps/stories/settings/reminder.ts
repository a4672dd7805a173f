/*
 * Keeps the setting for one repeating reminder and the device notification that is made from it.
 * Saving doesn't schedule anything: a caller saves first and then calls scheduleReminder, which
 * replaces the notification. Outside the native app the setting is still kept, but nothing is
 * scheduled.
 */
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { BEDTIME_ID } from '../../../core/platform/noticeIds'
import { LocalNotifications, scheduleNotifications } from '../../../core/platform/notifications'
import { recordOf } from '../../../core/platform/outside'
import { savedStore, useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'

/** The evening reminder to read; `time` is a 24-hour HH:MM. */
export type ReminderSetting = { on: boolean; time: string }

const USUAL_TIME = '20:30'
/**
 * Takes 00:00 to 23:59 with two digits on each side; "7:30" and "24:00" fail, and soundTime turns
 * them into 20:30.
 */
const TIME = /^([01]\d|2[0-3]):([0-5]\d)$/
const NOTIFICATION = { id: BEDTIME_ID }

const soundTime = (time: unknown) => (typeof time === 'string' && TIME.test(time) ? time : USUAL_TIME)

/**
 * Just a literal true counts as on, so a missing or odd value leaves the reminder off.
 */
function soundReminder(stored: unknown): ReminderSetting {
  const { on, time } = recordOf(stored)
  return { on: on === true, time: soundTime(time) }
}

const reminder = savedStore('stories.remind', soundReminder, soundReminder(undefined))
export const readReminder = reminder.get
export const useReminder = () => useStore(reminder)
/** A time that was cleared is the usual one. */
export const saveReminder = (setting: ReminderSetting) => reminder.set(soundReminder(setting))

export async function askNotifyPermission(): Promise<boolean> {
  if (!isNative()) return true
  const isGranted = await quietly(async () => {
    const { display } = await LocalNotifications.checkPermissions()
    if (display === 'granted') return true
    return (await LocalNotifications.requestPermissions()).display === 'granted'
  })
  return isGranted === true
}

export async function cancelReminder(): Promise<void> {
  if (isNative()) await quietly(() => LocalNotifications.cancel({ notifications: [NOTIFICATION] }))
}

/** Sets the reminder anew, in the words of today's language; never asks for the permission. */
export async function scheduleReminder({ on, time } = readReminder()): Promise<void> {
  if (!isNative()) return
  // Cancelling comes before the look at `on`, so switching off also passes through here, and a new
  // time doesn't leave the old notice standing.
  await cancelReminder()
  if (!on) return
  await quietly(async () => {
    if ((await LocalNotifications.checkPermissions()).display !== 'granted') return
    // "20:30" becomes hour 20 and minute 30. The time is checked again because a caller may pass a
    // setting of its own.
    const [hour, minute] = soundTime(time).split(':').map(Number)
    await scheduleNotifications([
      {
        ...NOTIFICATION,
        title: translate('st.remind.title'),
        body: translate('st.remind.body'),
        schedule: { on: { hour, minute }, repeats: true },
      },
    ])
  })
}
