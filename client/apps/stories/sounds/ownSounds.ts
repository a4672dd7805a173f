/** What a family does with sounds: it keeps its own, likes those of the shelf, and asks for others. */

import { appVersion, isNative, newUuid } from '../../../core/platform/app'
import { blobToBase64 } from '../../../core/platform/images'
import { isReadOnly } from '../../../core/request/access'
import { api } from '../../../core/request/api'
import { ensureChatToken } from '../../../core/session/chatToken'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { isRemote } from '../../../core/session/modes'
import { apiWrite } from '../../../core/sync/writes'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { newOwnSoundId } from './ids'
import {
  keepSoundsWithService,
  localSounds,
  type OwnSound,
  ownFile,
  registerLibraryFiles,
  soundsWithService,
} from './library'
import { readSoundPrefs, saveSoundPrefs, toggleSoundOn } from './prefs'
import { soundTitle } from './registry'
import { deleteSoundFile, readSoundFile, writeSoundFile } from './soundFiles'

/** A minute of sound is 7 MB on its way, and many families have a slow line. */
const UPLOAD_LIMIT_MS = 190_000

export const canShareOwnSounds = () => isRemote() && !isReadOnly()

/** The sound goes out as it is: to make a text of it all would hold up the page. */
function upload({ data, ...sound }: { id: string; name: string; data: string; offer: boolean }) {
  const body = new Blob(['{"data":"', data, '",', JSON.stringify(sound).slice(1)])
  return api('/sounds', { method: 'POST', body }, { timeoutMs: UPLOAD_LIMIT_MS })
}

/** The ids of the takes that aren't kept yet: the service may have one all the same, and knows it again by its id. */
const takes = new WeakMap<Blob, string>()

/** Keeps a new sound, and puts it at hand; `offer` proposes it for the shared shelf. Answers its id. */
export async function addOwnSound(name: string, wav: Blob, ms: number, offer: boolean): Promise<string> {
  if (!isRemote()) return keepSoundHere(name, wav, ms)
  const id = idOf(wav)
  await ensureDeviceAccount()
  await upload({ id, name, data: await blobToBase64(wav), offer })
  await writeSoundFile(ownFile(id), wav)
  noteWithService({ id, name, ms, status: offer ? 'pending' : null, reason: null })
  return putAtHand(id, wav)
}

/** Keeps a new sound on this device alone: the family has no account, or the service can't take it. */
export async function keepSoundHere(name: string, wav: Blob, ms: number): Promise<string> {
  const id = idOf(wav)
  await writeSoundFile(ownFile(id), wav)
  localSounds.set([...localSounds.get(), { id, name, ms }])
  return putAtHand(id, wav)
}

function idOf(wav: Blob): string {
  const id = takes.get(wav) ?? newOwnSoundId()
  takes.set(wav, id)
  return id
}

async function putAtHand(id: string, wav: Blob): Promise<string> {
  takes.delete(wav)
  toggleSoundOn(readSoundPrefs(), id, true)
  await registerLibraryFiles()
  return id
}

/** Proposes a sound for the shared shelf. */
export async function offerOwnSound({ id, name, ms, local }: OwnSound): Promise<void> {
  if (local) {
    await upload({ id, name, data: await readSoundFile(ownFile(id)), offer: true })
    localSounds.set(localSounds.get().filter((sound) => sound.id !== id))
  } else {
    await api(`/sounds/${id}`, { method: 'PATCH', body: JSON.stringify({ offer: true }) })
  }
  noteWithService({ id, name, ms, status: 'pending', reason: null })
}

/** The service has this sound now, or has it in another state. */
function noteWithService(noted: OwnSound) {
  const kept = soundsWithService()
  const isKnown = kept.some(({ id }) => id === noted.id)
  keepSoundsWithService(
    isKnown ? kept.map((sound) => (sound.id === noted.id ? noted : sound)) : [...kept, noted],
  )
}

export async function deleteOwnSound({ id, local }: OwnSound): Promise<void> {
  const others = (sound: { id: string }) => sound.id !== id
  if (local) localSounds.set(localSounds.get().filter(others))
  else {
    await api(`/sounds/${id}`, { method: 'DELETE' })
    keepSoundsWithService(soundsWithService().filter(others))
  }
  await deleteSoundFile(ownFile(id))
  const prefs = readSoundPrefs()
  const without = (ids: string[]) => ids.filter((other) => other !== id)
  saveSoundPrefs({ ...prefs, on: without(prefs.on), recent: without(prefs.recent) })
  await registerLibraryFiles()
}

export type Likes = { likes: number; liked: boolean }

export const likeSound = (id: string, isLiked: boolean): Promise<Likes> =>
  api(`/sounds/${id}/like`, { method: isLiked ? 'PUT' : 'DELETE' })

/** Asks the support for a sound that nobody has yet. */
export const orderSound = (text: string) => writeToSupport('snd.order.mark', text.trim())

/** Tells the support that a sound from a parent is not for children. */
export const reportSound = (id: string) => writeToSupport('snd.report.mark', `${soundTitle(id)} (${id})`)

async function writeToSupport(about: TextKey, text: string): Promise<void> {
  await ensureChatToken()
  const id = newUuid()
  await apiWrite('/feedback', {
    key: `feedback:${id}`,
    chat: true,
    body: {
      id,
      text: `${translate(about)}\n${text}`,
      topic: 'sound',
      version: appVersion(),
      platform: isNative() ? 'app' : 'web',
      photos: [],
    },
  })
}
