import { type LocalNotificationSchema, LocalNotifications } from '@capacitor/local-notifications'
import { platform } from './app'
import { quietly } from './jobs'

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
