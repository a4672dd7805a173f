/** Sleep sounds on a phone: its own player goes on when the page sleeps. */

import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { Noise } from '../../../core/platform/native/noise'
import { translate } from '../../../core/text/catalogue'
import { BUILTIN_SOUNDS, isBuiltinSound } from './ids'
import type { SoundPrefs } from './props'
import { builtinFiles, isSoundAvailable, librarySounds, soundTitle } from './registry'
import { fadeMinutes } from './timer'

/** Where the sound's audio is, among the files of the app (`path`) or of the device (`file`). */
export type SoundSource = { path?: string; file?: string }

const buttonTexts = () => ({
  pause: translate('snd.pause'),
  resume: translate('snd.resume'),
  stop: translate('snd.stopBtn'),
})

export const playNative = (prefs: SoundPrefs, id: string, endsAt: number | null, source: SoundSource) =>
  Noise.play({
    id,
    ...source,
    minutes: prefs.minutes,
    endsAt,
    fade: fadeMinutes(prefs),
    level: prefs.vol,
    title: soundTitle(id),
    ...buttonTexts(),
  })

/** Tells the phone's player what it shows and plays while no page is open. */
export function pushNoisePrefs({ id, minutes, fade, vol, recent, on }: SoundPrefs) {
  if (!isNative()) return
  const files = [...librarySounds.get()].flatMap(([sound, { file }]): [string, string][] =>
    // An address of this page would mean nothing to the phone.
    file && !file.startsWith('blob:') ? [[sound, file]] : [],
  )
  const titles = [...BUILTIN_SOUNDS, ...librarySounds.get().keys()].map((sound) => [sound, soundTitle(sound)])
  const json = JSON.stringify({
    id,
    minutes,
    fade,
    vol,
    recent: recent.filter(isSoundAvailable),
    all: on.filter(isSoundAvailable),
    names: Object.fromEntries(titles),
    files: Object.fromEntries([...builtinFiles.get(), ...files]),
    title: translate('snd.title'),
    menu: translate('snd.menu'),
    left: translate('snd.left'),
    on: translate('snd.on'),
    noTimer: translate('snd.noTimer'),
    durMin: translate('dur.min'),
    durH: translate('dur.h'),
    ...buttonTexts(),
  })
  void quietly(() => Noise.prefs({ json }))
}

export const sourceOf = (id: string): SoundSource | undefined => {
  if (!isBuiltinSound(id)) {
    const file = librarySounds.get().get(id)?.file
    return file ? { file } : undefined
  }
  const file = builtinFiles.get().get(id)
  return file ? { file } : { path: `sounds/${id}.m4a` }
}
