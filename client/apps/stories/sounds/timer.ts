/** The timer of a sleep sound, as the screens tell of it. */

import { MINUTE_MS } from '../../../core/platform/spans'
import { translate } from '../../../core/text/catalogue'
import { timeLeft } from '../light/lasting'
import type { SoundPrefs } from './props'

/** A sound can't fade for longer than it plays. */
export const fadeMinutes = ({ minutes, fade }: Pick<SoundPrefs, 'minutes' | 'fade'>) =>
  minutes === null ? 0 : Math.min(fade, minutes)

export const soundTimeLeft = (end: number, now: number) => timeLeft(end - now)

const isSoundFading = (end: number, prefs: SoundPrefs, now: number) =>
  fadeMinutes(prefs) > 0 && end - now <= fadeMinutes(prefs) * MINUTE_MS

export function soundTimerText(end: number, prefs: SoundPrefs, now: number): string {
  const left = soundTimeLeft(end, now)
  return isSoundFading(end, prefs, now) ? translate('snd.fading', { t: left }) : left
}
