/** The sound files that this device keeps. */

import { Directory, Filesystem } from '@capacitor/filesystem'
import { isNative } from '../../../core/platform/app'
import { blobToBase64 } from '../../../core/platform/images'
import { inTurn, quietly } from '../../../core/platform/jobs'
import { fromBase64 } from '../../../core/storage/files'
import { type KeptFile, keepFile } from '../../../core/storage/keepFile'
import { writeWhole } from '../../../core/storage/wholeFile'

const placeOf = (name: string) => ({ path: `sounds/${name}`, directory: Directory.Data })
const inOrder = inTurn()

/** In a browser: one address for each file, for as long as the file stands. */
const addresses = new Map<string, string>()

/** Where the file can be played from: its path on a phone, an address of this page in a browser. */
export const soundFileUrl = (name: string) =>
  quietly(() => (isNative() ? pathOnPhone(name) : addressInPage(name)))

async function pathOnPhone(name: string): Promise<string> {
  await Filesystem.stat(placeOf(name))
  const { uri } = await Filesystem.getUri(placeOf(name))
  return decodeURIComponent(uri.replace(/^file:\/\//, ''))
}

async function addressInPage(name: string): Promise<string> {
  const known = addresses.get(name)
  if (known) return known
  const { data } = await Filesystem.readFile(placeOf(name))
  const address = URL.createObjectURL(data instanceof Blob ? data : fromBase64(data, typeOf(name)))
  addresses.set(name, address)
  return address
}

const typeOf = (name: string) => (name.endsWith('.wav') ? 'audio/wav' : 'audio/mp4')

export const hasSoundFile = async (name: string) =>
  (await quietly(() => Filesystem.stat(placeOf(name)))) !== undefined

/** An app killed over it finds nothing there, and fetches the file again. */
export const writeSoundFile = (name: string, file: Blob): Promise<void> =>
  inOrder(async () => {
    const write = (data: KeptFile) => writeWhole(placeOf(name), data)
    await (isNative() ? write(await blobToBase64(file)) : keepFile(file, write))
    forgetAddress(name)
  })

export const deleteSoundFile = (name: string): Promise<void> =>
  inOrder(async () => {
    await quietly(() => Filesystem.deleteFile(placeOf(name)))
    forgetAddress(name)
  })

/** The whole file, as the service takes it. */
export async function readSoundFile(name: string): Promise<string> {
  const { data } = await Filesystem.readFile(placeOf(name))
  return data instanceof Blob ? blobToBase64(data) : data
}

function forgetAddress(name: string) {
  const address = addresses.get(name)
  addresses.delete(name)
  if (address) URL.revokeObjectURL(address)
}
