import { PushNotifications } from '@capacitor/push-notifications'
import { isNative } from '../platform/app'

/** Asks whether the app may notify. A browser can't. */
export async function requestPushPermission(): Promise<boolean> {
  if (!isNative()) return false
  const { receive } = await PushNotifications.requestPermissions()
  return receive === 'granted'
}
