/**
 * Short videos of the family's moments that the service doesn't have yet. On a phone they wait as files, whose names
 * tell all that is known of them; in a browser, only as long as the page lives.
 */

import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'

export type MomentVideo = {
  id: string
  momentId: string
  kind: 'clip' | 'circle'
  /** Its length in seconds, to the tenth. */
  sec: number
  /** When it was recorded, in ms. */
  at: number
}

const FOLDER = { path: 'videos', directory: Directory.LibraryNoCloud }
const UUID = '[0-9a-f-]{36}'
const FILE_NAME = new RegExp(`^(${UUID})\\.(${UUID})\\.(clip|circle)\\.(\\d+)\\.mp4$`)

const videoFileName = ({ id, momentId, kind, sec }: MomentVideo) =>
  [id, momentId, kind, Math.round(sec * 10), 'mp4'].join('.')

export const fileOf = (video: MomentVideo) => ({ ...FOLDER, path: `${FOLDER.path}/${videoFileName(video)}` })

/** Those of a browser. */
const held = new Map<string, { video: MomentVideo; bytes: Blob }>()

/** In a browser, keeps a video that was just recorded until it is uploaded. */
export function holdVideo(video: MomentVideo, bytes: Blob): void {
  held.set(video.id, { video, bytes })
  announceVideos()
}

/** None when nobody can tell. */
export async function listPendingVideos(): Promise<MomentVideo[]> {
  if (!isNative()) return [...held.values()].map(({ video }) => video)
  const folder = await quietly(() => Filesystem.readdir(FOLDER))
  return (folder?.files ?? []).flatMap(({ name, mtime }) => {
    const [, id, momentId, kind, tenths] = FILE_NAME.exec(name) ?? []
    if (!id || !momentId) return []
    return {
      id,
      momentId,
      kind: kind === 'circle' ? 'circle' : 'clip',
      sec: Number(tenths) / 10,
      at: mtime > 0 ? mtime : Date.now(),
    }
  })
}

/** A sign-out would lose them. */
export const hasVideos = async (): Promise<boolean> => (await listPendingVideos()).length > 0

export async function readVideo(video: MomentVideo): Promise<Blob> {
  if (!isNative()) return held.get(video.id)?.bytes ?? new Blob()
  const { uri } = await Filesystem.getUri(fileOf(video))
  const file = await fetch(Capacitor.convertFileSrc(uri), { headers: { Range: 'bytes=0-' } })
  if (!file.ok) throw new Error(`file ${file.status}`)
  return file.blob()
}

export async function deleteVideo(video: MomentVideo): Promise<void> {
  held.delete(video.id)
  if (isNative()) await quietly(() => Filesystem.deleteFile(fileOf(video)))
  announceVideos()
}

/** At a sign-out. */
export async function clearVideos(): Promise<void> {
  held.clear()
  if (isNative()) await quietly(() => Filesystem.rmdir({ ...FOLDER, recursive: true }))
  announceVideos()
}

/** Whoever shows what waits looks again. */
const announceVideos = () => window.dispatchEvent(new Event('nuvika:videos'))
