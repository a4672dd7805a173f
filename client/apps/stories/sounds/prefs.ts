/** How a family likes to fall asleep: the chosen sound, its timer, and the sounds it keeps at hand. */

import { listOf, recordOf } from '../../../core/platform/outside'
import { savedStore, useStore } from '../../../core/platform/store'
import { BUILTIN_SOUNDS, isValidSoundId } from './ids'
import { pushNoisePrefs } from './nativePlayer'
import type { SoundPrefs } from './props'
import { builtinFiles, isSoundAvailable, librarySounds } from './registry'

const MOST_RECENT = 5

export const DEFAULT_SOUND_PREFS: SoundPrefs = {
  id: 'white',
  minutes: 45,
  fade: 15,
  recent: ['white', 'pink', 'rain', 'womb', 'lullaby'],
  vol: 1,
  on: ['white', 'pink', 'brown', 'womb', 'rain', 'waves', 'aircon', 'lullaby'],
}

/** Another page or the account may write it too. */
const saved = savedStore('nuvika.sounds', soundPrefsOf, DEFAULT_SOUND_PREFS)

function soundPrefsOf(stored: unknown): SoundPrefs | undefined {
  const prefs = recordOf(stored)
  const { id, minutes, fade, vol } = prefs
  if (!isValidSoundId(id)) return undefined
  const recent = listOf(prefs.recent).filter(isValidSoundId)
  return {
    ...prefs,
    id,
    minutes: minutes === null || typeof minutes === 'number' ? minutes : DEFAULT_SOUND_PREFS.minutes,
    fade: fade === null ? 0 : typeof fade === 'number' ? fade : DEFAULT_SOUND_PREFS.fade,
    recent: recent.length > 0 ? recent : DEFAULT_SOUND_PREFS.recent,
    vol: typeof vol === 'number' && vol > 0 && vol <= 1 ? vol : 1,
    // From before there was a choice, when all were at hand.
    on: Array.isArray(prefs.on) ? prefs.on.filter(isValidSoundId) : [...BUILTIN_SOUNDS],
  }
}

/** Only a phone that has used sleep sounds is told when their files change. */
let isInUse = false
const pushAgain = () => {
  if (isInUse) pushNoisePrefs(saved.get())
}
librarySounds.on(pushAgain)
builtinFiles.on(pushAgain)

export const readSoundPrefs = saved.get

/** The settings; the component is also drawn again when a sound's file comes or goes. */
export function useSoundPrefs(): SoundPrefs {
  isInUse = true
  useStore(librarySounds)
  return useStore(saved)
}

export function saveSoundPrefs(prefs: SoundPrefs) {
  isInUse = true
  saved.set(prefs)
  pushNoisePrefs(prefs)
}

/** Puts a sound at the end of those at hand, or takes it away. */
export function toggleSoundOn(prefs: SoundPrefs, id: string, isOn: boolean) {
  const others = prefs.on.filter((other) => other !== id)
  saveSoundPrefs({ ...prefs, on: isOn ? [...others, id] : others })
}

/** The sounds at hand that can play now. */
export const enabledSounds = (prefs: SoundPrefs) => prefs.on.filter(isSoundAvailable)

/** The settings once this sound has been chosen. */
export const withSound = (prefs: SoundPrefs, id: string): SoundPrefs => ({
  ...prefs,
  id,
  recent: [id, ...prefs.recent.filter((other) => other !== id)].slice(0, MOST_RECENT),
})
