import { type LocalNotificationSchema, LocalNotifications } from '@capacitor/local-notifications'
import { isNative, platform } from './app'
import { inTime, quietly, tryAll } from './jobs'
import { clearWidget } from './widget'

export { LocalNotifications }

/** Whoever signs out can't wait for a phone that doesn't answer. */
const PHONE_LIMIT_MS = 4_000

/**
 * Schedules notifications in one call, with the phone's usual sound where none is named. The check is the last word
 * before the phone is told: what it throws keeps the notifications back.
 */
export async function scheduleNotifications(notifications: LocalNotificationSchema[], check?: () => void) {
  const usual = { sound: 'default', isExactNotification: await mayBeExact() }
  check?.()
  // A page that slept in the meantime would have yesterday's notifications ring at once.
  const ahead = notifications.filter(({ schedule }) => !schedule?.at || Number(schedule.at) > Date.now())
  if (ahead.length === 0) return { notifications: [] }
  return LocalNotifications.schedule({
    notifications: ahead.map((notification) => ({ ...usual, ...notification })),
  })
}

/** Whoever asks Android for the exact minute without being allowed to is sent to its settings. */
async function mayBeExact(): Promise<boolean> {
  if (platform() !== 'android') return true
  const setting = await quietly(() => LocalNotifications.checkExactNotificationSetting())
  return setting?.exact_alarm === 'granted'
}

/** At a sign-out: the next family on this phone must neither hear nor see what was meant for the last one. */
export async function clearNotifications(): Promise<void> {
  if (!isNative()) return
  await tryAll(clearWidget, cancelPending, () =>
    answered(LocalNotifications.removeAllDeliveredNotifications()),
  )
}

async function cancelPending() {
  const { notifications } = await answered(LocalNotifications.getPending())
  if (notifications.length > 0) await answered(LocalNotifications.cancel({ notifications }))
}

/** A phone that doesn't answer must not hold up what follows. */
export async function answered<Answer>(call: Promise<Answer>, limitMs = PHONE_LIMIT_MS): Promise<Answer> {
  const answer = await inTime(call, limitMs, LATE)
  if (answer === LATE) throw new Error('The phone does not answer about its notifications')
  return answer
}
const LATE = Symbol('late')
