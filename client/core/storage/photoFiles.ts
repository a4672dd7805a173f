/**
 * The diary's photos on this phone: those that exist nowhere else, or not yet, and copies of others to show.
 * Their ids come from whoever writes in the diary, and only a proper one becomes the name of a file.
 */

import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { isNative, isUuid } from '../platform/app'
import { quietly } from '../platform/jobs'
import { partsOf } from '../reports/failures'
import { ApiError } from '../request/errors'
import { translate } from '../text/catalogue'
import { fromBase64, toBase64 } from './files'
import { durableAvailable, durableRead, durableWrite } from './nativeStore'
import { type Place, writeWhole } from './wholeFile'

const STORE = 'photos'
/** As text it is a third longer, and Android can't read back a row above 2 MB. */
const ROW_PHOTO_MAX_BYTES = 1_500_000

const folderOf = (directory: Directory): Place => ({ path: 'photos', directory })
const fileOf = (id: string, directory = Directory.Data): Place => ({ path: `photos/${id}.jpg`, directory })

/** What the phone's store can't give back now, it never will. */
const UNREADABLE = ['DATABASE_ROW_SIZE', 'CORRUPT', 'CRYPTO', 'KEY_MISSING']

/** Whether a photo that could not be read is lost for good. */
export const isUnreadable = (error: unknown) => UNREADABLE.some((reason) => reason === partsOf(error).code)

const isMissing = (error: unknown) => partsOf(error).code === 'OS-PLUG-FILE-0008'

/** What the plugin gives; nothing for a file or folder that isn't there. */
async function ifThere<Found>(look: () => Promise<Found>): Promise<Found | null> {
  try {
    return await look()
  } catch (error) {
    if (isMissing(error)) return null
    throw error
  }
}

// ---- Photos that this phone alone has ----

/** Keeps a photo twice where the phone has a store of its own, which is then enough. */
export async function writeLocalPhoto(id: string, photo: Blob): Promise<void> {
  if (!isUuid(id)) throw new ApiError(400, translate('err.invalid'))
  const data = await toBase64(photo)
  const isInStore = durableAvailable() && photo.size <= ROW_PHOTO_MAX_BYTES
  if (isInStore) await durableWrite([{ store: STORE, key: id, value: data }])
  try {
    await writeWhole(fileOf(id), data)
  } catch (error) {
    if (!isInStore) throw error
  }
}

/** Nothing when there is no such photo; fails when nobody can tell. */
export async function readLocalPhoto(id: string): Promise<Blob | null> {
  if (!isUuid(id)) return null
  try {
    const stored = await storedPhoto(id)
    if (stored) return jpegOf(stored)
  } catch (error) {
    const file = await readJpeg(fileOf(id))
    if (!file) throw error
    return file
  }
  return readJpeg(fileOf(id))
}

async function storedPhoto(id: string): Promise<string | undefined> {
  if (!durableAvailable()) return undefined
  const [row] = await durableRead(STORE, id)
  return row?.value
}

const jpegOf = (base64: string) => fromBase64(base64, 'image/jpeg')

async function readJpeg(place: Place): Promise<Blob | null> {
  const file = await ifThere(() => Filesystem.readFile(place))
  return typeof file?.data === 'string' ? jpegOf(file.data) : (file?.data ?? null)
}

type KeptPhoto = {
  id: string
  /** When it was written, in ms. */
  at: number | null
}

/**
 * All photos that this phone alone has. Of those that the caller names, also the ones whose file is lost: the
 * phone's store tells of a photo only together with its whole picture.
 */
export async function listLocalPhotos(named: Iterable<string> = []): Promise<KeptPhoto[]> {
  const files = await jpegsIn(folderOf(Directory.Data))
  const known = new Set(files.map(({ id }) => id))
  const lost: KeptPhoto[] = []
  for (const id of new Set(named)) {
    if (known.has(id) || !isUuid(id)) continue
    if (await quietly(() => storedPhoto(id))) lost.push({ id, at: null })
  }
  return [...lost, ...files]
}

async function jpegsIn(folder: Place): Promise<KeptPhoto[]> {
  const { files } = (await ifThere(() => Filesystem.readdir(folder))) ?? { files: [] }
  return files.flatMap(({ name, mtime }) => {
    const id = name.replace(/\.jpg$/, '')
    return id !== name && isUuid(id) ? [{ id, at: mtime > 0 ? mtime : null }] : []
  })
}

/** Where the page can show the photo. */
export async function localPhotoUrl(id: string): Promise<string> {
  if (!isUuid(id)) throw notThere()
  if (!isNative()) {
    const photo = await readLocalPhoto(id)
    if (!photo) throw notThere()
    return URL.createObjectURL(photo)
  }
  const url = await urlOf(fileOf(id))
  if (url) return url
  const stored = await storedPhoto(id)
  if (stored) await writeWhole(fileOf(id), stored)
  const restored = await urlOf(fileOf(id))
  if (!restored) throw notThere()
  return restored
}

const notThere = () => new ApiError(404, translate('err.loadFailed'))

async function urlOf(place: Place): Promise<string | null> {
  const file = await ifThere(() => Filesystem.stat(place))
  return file && Capacitor.convertFileSrc(file.uri)
}

export async function delLocalPhoto(id: string): Promise<void> {
  if (!isUuid(id)) return
  if (durableAvailable()) await durableWrite([{ store: STORE, key: id }])
  await quietly(() => Filesystem.deleteFile(fileOf(id)))
}

/** Deletes them all, and fails when one may be left. */
export async function clearLocalPhotos(): Promise<void> {
  if (durableAvailable()) await durableWrite([{ store: STORE, clear: true }])
  await ifThere(() => Filesystem.rmdir({ ...folderOf(Directory.Data), recursive: true }))
  await clearPrints()
}

// ---- Copies of photos that the service has ----

export const cachePhotoCopy = async (id: string, photo: Blob): Promise<void> => {
  if (isUuid(id)) await writeWhole(fileOf(id, Directory.Cache), await toBase64(photo))
}

export const cachedPhotoUrl = async (id: string): Promise<string | null> =>
  isUuid(id) ? urlOf(fileOf(id, Directory.Cache)) : null

export async function clearPhotoCache(): Promise<void> {
  await quietly(() => Filesystem.rmdir({ ...folderOf(Directory.Cache), recursive: true }))
}

// ---- Copies made for printing, which wait to be uploaded ----

const PRINTS: Place = { path: 'prints', directory: Directory.LibraryNoCloud }
const printOf = (id: string): Place => ({ ...PRINTS, path: `prints/${id}.jpg` })

export const readPrint = (id: string): Promise<Blob | null> => readJpeg(printOf(id))

export const listPrints = async (): Promise<string[]> => (await jpegsIn(PRINTS)).map(({ id }) => id)

export async function deletePrint(id: string): Promise<void> {
  await quietly(() => Filesystem.deleteFile(printOf(id)))
}

export async function clearPrints(): Promise<void> {
  await quietly(() => Filesystem.rmdir({ ...PRINTS, recursive: true }))
}
