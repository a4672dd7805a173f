import { installChannel, installStore, platform } from './app'
import { quietly } from './jobs'

/** Where the native app came from, as the service's update and flag rules name it. */
export async function installStoreLabel(): Promise<string> {
  if (platform() === 'android') return (await installStore()) || 'apk'
  return (await quietly(installChannel)) === 'testFlight' ? 'testFlight' : 'appStore'
}
