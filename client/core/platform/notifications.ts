import { type LocalNotificationSchema, LocalNotifications } from '@capacitor/local-notifications'
import { isNative, platform } from './app'
import { quietly, tryAll } from './jobs'
import { clearWidget } from './widget'

export { LocalNotifications }

/** Schedules notifications in one call, with the phone's usual sound where none is named. */
export async function scheduleNotifications(notifications: LocalNotificationSchema[]) {
  const usual = { sound: 'default', isExactNotification: await mayBeExact() }
  return LocalNotifications.schedule({
    notifications: notifications.map((notification) => ({ ...usual, ...notification })),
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
  await tryAll(clearWidget, cancelPending, () => LocalNotifications.removeAllDeliveredNotifications())
}

async function cancelPending() {
  const { notifications } = await LocalNotifications.getPending()
  if (notifications.length > 0) await LocalNotifications.cancel({ notifications })
}
