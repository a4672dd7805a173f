import { type Directory, Filesystem } from '@capacitor/filesystem'
import { quietly } from '../platform/jobs'

export type Place = { path: string; directory: Directory }

/** The file takes its name only when it is whole: an app killed over it, or a full disk, leaves none. */
export async function writeWhole(place: Place, data: string | Blob): Promise<void> {
  const part = { path: `${place.path}.part`, directory: place.directory }
  try {
    await Filesystem.writeFile({ ...part, data, recursive: true })
  } catch (error) {
    await quietly(() => Filesystem.deleteFile(part))
    throw error
  }
  await quietly(() => Filesystem.deleteFile(place))
  await Filesystem.rename({ from: part.path, to: place.path, directory: place.directory })
}
