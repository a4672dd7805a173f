/** All photos of a diary on this device in one file, under names that tell when they were taken and of what. */

import { quietly } from '../../../core/platform/jobs'
import type { Kind } from '../../../core/storage/diary'
import { listLocalPhotos, readLocalPhoto } from '../../../core/storage/photoFiles'
import { bookPhotoIds } from '../../../core/sync/bookPhotos'
import { babiesOf, localUser } from '../baby'
import { milestonesOf } from '../development'
import type { Diary } from '../draft'
import { Refusal, registerHandler } from '../router'
import { type ZipEntry, zipStream } from './zip'
import { type ExportZone, exportZone, zoneParts } from './zone'

/** The word for a photo of each kind of record. */
const PHOTO_KINDS: [kind: Kind, word: string][] = [
  ['feedings', 'feeding'],
  ['sleeps', 'sleep'],
  ['diapers', 'diaper'],
  ['pumpings', 'pumping'],
  ['weights', 'weight'],
  ['marks', 'mark'],
  ['health', 'health'],
  ['solids', 'solid'],
  ['vaccinations', 'vaccination'],
  ['visits', 'visit'],
  ['moments', 'moment'],
  ['clothes', 'cloth'],
  ['labs', 'lab'],
]

/** When a photo was taken, in ms, and of what. */
type Shown = { at: number | null; kind: string }
type Photo = { id: string; at: number | null; kind?: string }

registerHandler('GET', 'export/photos.zip', async ({ diary, query }) => {
  const index = await photoIndex(diary)
  const photos: Photo[] = []
  for (const { id, at } of await listLocalPhotos(index.keys())) {
    const shown = index.get(id)
    // A mask only tells which part of another photo is cut out.
    if (shown !== 'mask') photos.push({ id, at: shown?.at ?? at, kind: shown?.kind })
  }
  if (photos.length === 0) throw new Refusal(404, 'err.noPhotos')

  // Thousands of photos don't fit into the page: a browser can keep blobs elsewhere.
  const parts: Blob[] = []
  for await (const part of zipStream(entriesOf(photos, exportZone(query)))) parts.push(new Blob([part]))
  return new Response(new Blob(parts), { headers: { 'Content-Type': 'application/zip' } })
})

async function* entriesOf(photos: Photo[], zone: ExportZone): AsyncGenerator<ZipEntry> {
  const nameOf = photoFileNamer(zone)
  for (const photo of photos) {
    const name = nameOf(photo)
    const file = await quietly(() => readLocalPhoto(photo.id))
    if (file) yield { name, at: photo.at, bytes: new Uint8Array(await file.arrayBuffer()) }
  }
}

/** Gives each photo of an archive a name of its own. */
export function photoFileNamer(zone: ExportZone): (photo: Photo) => string {
  const given = new Map<string, number>()
  return ({ id, at, kind }) => {
    if (at === null || !kind) return `unlinked/${id}.jpg`
    const { day, hh, mm } = zoneParts(zone, at)
    const base = `${day}_${hh}${mm}_${kind}`
    const count = (given.get(base) ?? 0) + 1
    given.set(base, count)
    return count === 1 ? `${base}.jpg` : `${base}_${count}.jpg`
  }
}

// ---- What the diary says of its photos ----

async function photoIndex(diary: Diary): Promise<Map<string, Shown | 'mask'>> {
  const index = new Map<string, Shown | 'mask'>()
  const add = (photo: unknown, shown: Shown | 'mask') => {
    if (typeof photo === 'string') index.set(photo, shown)
  }
  for (const [kind, word] of PHOTO_KINDS) {
    for (const row of await diary.all(kind)) {
      const at = photoDate(kind === 'sleeps' ? row.startedAt : row.at)
      add(row.photoId, { at, kind: word })
      add(row.foodPhotoId, { at, kind: 'food' })
      add(row.maskId, 'mask')
    }
  }
  const avatar = { at: null, kind: 'avatar' }
  const babies = await babiesOf(diary)
  for (const baby of babies) {
    for (const { photoId, date } of await milestonesOf(diary, baby)) {
      add(photoId, { at: photoDate(date), kind: 'milestone' })
    }
  }
  for (const { photoId, book } of babies) {
    add(photoId, avatar)
    for (const mask of bookPhotoIds(book).masks) if (!index.has(mask)) add(mask, 'mask')
  }
  add((await localUser(diary))?.photoId, avatar)
  return index
}

/** A day without a time counts as its noon. */
function photoDate(value: unknown): number | null {
  if (typeof value !== 'string' || !/^\d{4}-/.test(value)) return null
  const at = Date.parse(value.length === 10 ? `${value}T12:00:00Z` : value)
  return Number.isNaN(at) ? null : at
}
