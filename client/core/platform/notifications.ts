import { type LocalNotificationSchema, LocalNotifications } from '@capacitor/local-notifications'

export { LocalNotifications }

/** Schedules notifications in one call, with the phone's usual sound where none is named. */
export const scheduleNotifications = (notifications: LocalNotificationSchema[]) =>
  LocalNotifications.schedule({
    notifications: notifications.map((notification) => ({ sound: 'default', ...notification })),
  })
