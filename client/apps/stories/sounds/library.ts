/** The sleep sounds beyond those that come with the app: the shelf of the service, and the family's own. */

import { inTurn, quietly } from '../../../core/platform/jobs'
import { listOf, recordOf, stringsOf } from '../../../core/platform/outside'
import { savedStore, useStore } from '../../../core/platform/store'
import { api } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { apiUrl } from '../../../core/request/hosts'
import { fetchRetry, parseResponse } from '../../../core/request/transport'
import { isRemote } from '../../../core/session/modes'
import { authorizationOf, getToken, ownerOfToken } from '../../../core/session/token'
import { currentLang, translate } from '../../../core/text/catalogue'
import { isBuiltinSound, isValidSoundId, SOUND_CATEGORIES, type SoundCategory } from './ids'
import { fetchFromService, fetchShelfFile, noFile, setSoundHosts } from './mediaHosts'
import { type LibrarySound, setBuiltinFiles, setLibrarySounds } from './registry'
import { deleteSoundFile, hasSoundFile, soundFileUrl, writeSoundFile } from './soundFiles'

export type SoundShelfEntry = {
  id: string
  /** Only `ours` can be played from the shelf. */
  kind: string
  category: SoundCategory
  name: string | null
  likes: number
  liked: boolean
  ms: number | null
  /** The ending of its file. */
  format?: string | null
}

type ReviewStatus = 'pending' | 'accepted' | 'rejected'

export type OwnSound = {
  id: string
  name: string
  ms: number
  /** How far it has come to the shared shelf; null while it is the family's alone. */
  status: ReviewStatus | null
  /** Why it was rejected. */
  reason: string | null
  /** The service doesn't have it. */
  local?: boolean
}

type LocalSound = Pick<OwnSound, 'id' | 'name' | 'ms'>

// ---- What is kept ----

const shelf = savedStore('nuvika.sounds.shelf', shelfOf, [])
export const localSounds = savedStore('nuvika.sounds.own', localSoundsOf, [])
const cloudSounds = savedStore('nuvika.sounds.cloudOwn', ownSoundsOf, [])
/** Whose the sounds with the service are; another family on this device must not hear them. */
const cloudOwner = savedStore('nuvika.sounds.owner', ownerOf, undefined)
/** The versions of the newer copies on this device, by id. */
const builtinCopies = savedStore('nuvika.sounds.builtin', recordOf, {})

function ownerOf(stored: unknown) {
  return typeof stored === 'string' ? stored : undefined
}

/** An id and an ending become the name of a file. */
function shelfOf(stored: unknown): SoundShelfEntry[] {
  return listOf(stored).flatMap((entry) => {
    const { id, kind, category, name, likes, liked, ms, format } = recordOf(entry)
    const isFormat = format == null || (typeof format === 'string' && /^[a-z\d]{1,5}$/i.test(format))
    if (!isValidSoundId(id) || !isFormat) return []
    return {
      id,
      kind: String(kind),
      category: SOUND_CATEGORIES.find((known) => known === category) ?? 'noise',
      name: typeof name === 'string' ? name : null,
      likes: Number(likes) || 0,
      liked: liked === true,
      ms: typeof ms === 'number' ? ms : null,
      format,
    }
  })
}

function localSoundsOf(stored: unknown): LocalSound[] {
  return listOf(stored).flatMap((sound) => {
    const { id, name, ms } = recordOf(sound)
    return isValidSoundId(id) ? { id, name: String(name ?? ''), ms: Number(ms) || 0 } : []
  })
}

function ownSoundsOf(stored: unknown): OwnSound[] {
  return listOf(stored).flatMap((sound) =>
    localSoundsOf([sound]).map((known) => {
      const { status, reason } = recordOf(sound)
      const isReviewed = status === 'pending' || status === 'accepted' || status === 'rejected'
      return {
        ...known,
        status: isReviewed ? status : null,
        reason: typeof reason === 'string' ? reason : null,
      }
    }),
  )
}

// ---- The library ----

export function useSoundLibrary(): { shelf: SoundShelfEntry[]; own: OwnSound[] } {
  useStore(cloudSounds)
  useStore(localSounds)
  return { shelf: useStore(shelf), own: ownSounds() }
}

/** The ones with the service first. */
function ownSounds(): OwnSound[] {
  const kept = soundsWithService()
  const others = localSounds.get().filter(({ id }) => kept.every((sound) => sound.id !== id))
  return [...kept, ...others.map((sound) => ({ ...sound, status: null, reason: null, local: true }))]
}

/** Nobody could give these back to the family. */
export const hasSoundsOnlyHere = () => ownSounds().some(({ local }) => local)

const accountNow = () => ownerOfToken(getToken()) ?? ''

/** Older versions didn't note whose they were. */
const isAnothers = () => cloudSounds.get().length > 0 && (cloudOwner.get() ?? accountNow()) !== accountNow()

export const soundsWithService = () => (isRemote() && !isAnothers() ? cloudSounds.get() : [])

export function keepSoundsWithService(sounds: OwnSound[]) {
  cloudOwner.set(accountNow())
  cloudSounds.set(sounds)
}

/** Sounds that the old account keeps can't be fetched from a new one: those on this device stay as its own. */
export async function takeSoundsAlong(): Promise<void> {
  const kept: LocalSound[] = []
  for (const { id, name, ms } of cloudSounds.get()) {
    if (await hasSoundFile(ownFile(id))) kept.push({ id, name, ms })
  }
  localSounds.set([...localSounds.get(), ...kept])
  keepSoundsWithService([])
}

/** At a sign-out: the family's own sounds go, those of the shelf stay. */
export async function forgetOwnSounds(): Promise<void> {
  const own = [...cloudSounds.get(), ...localSounds.get()]
  for (const list of [cloudSounds, localSounds, cloudOwner]) list.remove()
  for (const { id } of own) await deleteSoundFile(ownFile(id))
  await registerLibraryFiles()
}

/** What the last family left behind; its service still has it. */
async function dropAnothers() {
  if (!isAnothers()) return
  const left = cloudSounds.get()
  keepSoundsWithService([])
  for (const { id } of left) await deleteSoundFile(ownFile(id))
}

/** Asks the service what is on the shelf now. */
export async function refreshSoundLibrary(): Promise<void> {
  await dropAnothers()
  const account = accountNow()
  const before = cloudSounds.get()
  const answer = recordOf(await getSoundJson(`/sounds?lang=${currentLang}&parents=1&credits=1`))
  if (accountNow() !== account) return
  setSoundHosts(stringsOf(answer.cdns))
  // An answer without a list says nothing about it.
  if (Array.isArray(answer.shelf)) shelf.set(shelfOf(answer.shelf))
  // What was added or deleted meanwhile is newer than the answer.
  if (Array.isArray(answer.own) && cloudSounds.get() === before) {
    keepSoundsWithService(ownSoundsOf(answer.own))
  }
  await registerLibraryFiles()
}

async function getSoundJson(path: string): Promise<unknown> {
  if (isRemote()) return api(path)
  const answer = await fetchRetry(apiUrl(path), { credentials: 'omit' })
  if (!answer.ok) throw new ApiError(answer.status, translate('err.loadFailed'))
  return parseResponse(answer)
}

// ---- Files ----

export const ownFile = (id: string) => `${id}.wav`
const shelfFile = ({ id, format }: SoundShelfEntry) => `${id}.${format ?? 'm4a'}`
const builtinFile = (id: string) => `${id}.m4a`
const filePath = (id: string) => `/sounds/${id}/file`

const inOrder = inTurn()

/** Tells the player what it can play, and from where. */
export const registerLibraryFiles = (): Promise<void> =>
  inOrder(async () => {
    await dropAnothers()
    const sounds = new Map<string, LibrarySound>()
    for (const entry of shelf.get()) {
      if (entry.kind !== 'ours') continue
      const file = await soundFileUrl(shelfFile(entry))
      sounds.set(entry.id, { name: entry.name ?? '', cat: entry.category, file })
    }
    for (const { id, name } of ownSounds()) {
      const file = (await soundFileUrl(ownFile(id))) ?? sounds.get(id)?.file
      sounds.set(id, { name, cat: 'own', file })
    }
    setLibrarySounds(sounds)
  })

const registerBuiltinFiles = (): Promise<void> =>
  inOrder(async () => {
    const files = new Map<string, string>()
    for (const id of Object.keys(builtinCopies.get()).filter(isBuiltinSound)) {
      const file = await soundFileUrl(builtinFile(id))
      if (file) files.set(id, file)
    }
    setBuiltinFiles(files)
  })

// What is on the device can be played before the service has answered, or without it.
void quietly(registerLibraryFiles)
void quietly(registerBuiltinFiles)

/** Makes sure that the sound's file is on the device. */
export async function downloadSound(id: string): Promise<void> {
  if (isBuiltinSound(id)) return downloadBuiltinSound(id)
  if (!isValidSoundId(id)) throw noFile(404)
  const entry = shelf.get().find((sound) => sound.id === id)
  const name = entry ? shelfFile(entry) : ownFile(id)
  if (!(await hasSoundFile(name))) {
    const account = accountNow()
    const headers = isRemote() ? authorizationOf(getToken()) : undefined
    const file = await (entry ? fetchShelfFile(filePath(id)) : fetchFromService(filePath(id), { headers }))
    // A family that has signed out meanwhile has taken its sounds along.
    if (!entry && accountNow() !== account) throw noFile(404)
    await writeSoundFile(name, file)
  }
  await registerLibraryFiles()
}

async function downloadBuiltinSound(id: string) {
  const version = (await fetchBuiltinVersions())[id]
  if (version === undefined) throw noFile(404)
  const file = await fetchShelfFile(`${filePath(id)}?v=${encodeURIComponent(String(version))}`)
  const { [id]: _, ...others } = builtinCopies.get()
  builtinCopies.set(others)
  await writeSoundFile(builtinFile(id), file)
  builtinCopies.set({ ...builtinCopies.get(), [id]: version })
  await registerBuiltinFiles()
}

let versions: Promise<Record<string, unknown>> | undefined

/** The versions of the built-in sounds that the service has newer copies of; asked for once, until it answers. */
async function fetchBuiltinVersions(): Promise<Record<string, unknown>> {
  versions ??= getSoundJson('/sounds/builtin').then(recordOf)
  try {
    return await versions
  } catch (error) {
    versions = undefined
    throw error
  }
}
