/** Videos that the service has as well: the family's own needn't be fetched to be seen. */

import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { deleteVideo, fileOf, type MomentVideo } from './waiting'

const FOLDER = { path: 'vcache', directory: Directory.Cache }
const MAX_BYTES = 500_000_000

const copyOf = (id: string) => ({ ...FOLDER, path: `${FOLDER.path}/${id}.mp4` })

/** In a browser they stay in memory. */
const urls = new Map<string, string>()

/** The video waits no longer: it is with the service. */
export async function cacheUploadedVideo(video: MomentVideo, bytes: Blob): Promise<void> {
  if (isNative()) await quietly(() => moveToCache(video))
  else urls.set(video.id, URL.createObjectURL(bytes))
  await deleteVideo(video)
}

async function moveToCache(video: MomentVideo) {
  // A folder that is there already refuses.
  await quietly(() => Filesystem.mkdir({ ...FOLDER, recursive: true }))
  const [from, to] = [fileOf(video), copyOf(video.id)]
  await Filesystem.rename({
    from: from.path,
    directory: from.directory,
    to: to.path,
    toDirectory: to.directory,
  })
  await trimVideoCache()
}

/** The oldest ones go first. */
async function trimVideoCache() {
  const { files } = await Filesystem.readdir(FOLDER)
  let bytes = files.reduce((sum, { size }) => sum + size, 0)
  for (const { name, size } of files.sort((one, other) => one.mtime - other.mtime)) {
    if (bytes <= MAX_BYTES) return
    await Filesystem.deleteFile({ ...FOLDER, path: `${FOLDER.path}/${name}` })
    bytes -= size
  }
}

/** Where the page can show the video; nothing when only the service has it. */
export async function cachedVideoUrl(id: string): Promise<string | undefined> {
  if (!isNative()) return urls.get(id)
  const file = await quietly(() => Filesystem.stat(copyOf(id)))
  return file && Capacitor.convertFileSrc(file.uri)
}

/** At a sign-out. */
export async function clearVideoCache(): Promise<void> {
  for (const url of urls.values()) URL.revokeObjectURL(url)
  urls.clear()
  if (isNative()) await quietly(() => Filesystem.rmdir({ ...FOLDER, recursive: true }))
}
