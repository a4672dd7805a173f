/** The sound files that this device keeps. */

import { Directory, Filesystem } from '@capacitor/filesystem'
import { isNative } from '../../../core/platform/app'
import { blobToBase64 } from '../../../core/platform/images'
import { inTurn, quietly } from '../../../core/platform/jobs'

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
  const address = URL.createObjectURL(data instanceof Blob ? data : blobOf(data, typeOf(name)))
  addresses.set(name, address)
  return address
}

const blobOf = (base64: string, type: string) =>
  new Blob([Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))], { type })

const typeOf = (name: string) => (name.endsWith('.wav') ? 'audio/wav' : 'audio/mp4')

export const hasSoundFile = async (name: string) =>
  (await quietly(() => Filesystem.stat(placeOf(name)))) !== undefined

/** The file takes its name only when it is whole: an app killed over it finds nothing there, and fetches it again. */
export const writeSoundFile = (name: string, file: Blob): Promise<void> =>
  inOrder(async () => {
    const part = placeOf(`${name}.part`)
    const data = isNative() ? await blobToBase64(file) : file
    await Filesystem.writeFile({ ...part, data, recursive: true })
    await quietly(() => Filesystem.deleteFile(placeOf(name)))
    await Filesystem.rename({ from: part.path, to: placeOf(name).path, directory: part.directory })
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
