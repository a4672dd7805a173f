import { Haptics, ImpactStyle, NotificationType } from '@capacitor/haptics'
import { countryOf } from '../../../shared/i18n/languages'
import { platform } from './app'
import { quietly } from './jobs'
import { deviceKeyPlugin } from './native/deviceKey'
import { type HapticKind, NuvikaWidget } from './native/widget'
import { safeGet } from './storage'

const TIME_ZONE_MAX = 100

/** The device's time zone, when the platform itself understands it. */
export function deviceTimeZone(): string | undefined {
  try {
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions()
    if (!timeZone || timeZone.length > TIME_ZONE_MAX) return undefined
    return new Intl.DateTimeFormat(undefined, { timeZone }).resolvedOptions().timeZone
  } catch {
    return undefined
  }
}

/** The language tags that the device prefers, best first. */
export function deviceLangs(): string[] {
  if (navigator.languages?.length) return [...navigator.languages]
  return navigator.language ? [navigator.language] : []
}

/** The country of the device's settings, as a lower-case two-letter code. */
export function deviceRegion(): string | undefined {
  try {
    const fromFormats = countryOf(new Intl.DateTimeFormat().resolvedOptions().locale)
    return fromFormats ?? countryOf(deviceLangs()[0] ?? '')
  } catch {
    return undefined
  }
}

let key: string | undefined
let keyReading: Promise<string | undefined> | undefined

/** Android's lasting key of this device. The shell is asked once; what it can't tell then stays unknown. */
export function loadDeviceKey(): Promise<string | undefined> {
  keyReading ??= quietly(async () => {
    if (platform() !== 'android') return undefined
    const answer = await deviceKeyPlugin.key()
    if (typeof answer.key === 'string' && /^[0-9a-f]{64}$/.test(answer.key)) key = answer.key
    return key
  })
  return keyReading
}

/** The lasting key, once `loadDeviceKey` has found it. */
export const deviceKey = () => key

/** A press on a card or a button, or a sheet pulled far enough to close. */
export const hapticPress = () =>
  haptic('press', platform() === 'ios', () => Haptics.impact({ style: ImpactStyle.Light }))

/** A sheet that turned to another child. */
export const hapticTurn = () =>
  haptic('turn', platform() !== 'web', () => Haptics.impact({ style: ImpactStyle.Light }))

/** A slider that moved by a step. */
export const hapticTick = () => haptic('tick', platform() === 'ios', () => Haptics.selectionChanged())

/** Something worth a small celebration. */
export const hapticParty = () =>
  haptic('party', platform() === 'ios', () => Haptics.notification({ type: NotificationType.Success }))

function haptic(kind: HapticKind, byWidget: boolean, touch: () => Promise<void>) {
  if (safeGet('nuvika.haptics') === 'off') return
  void quietly(() => (byWidget ? NuvikaWidget.haptic({ kind }) : touch()))
}
