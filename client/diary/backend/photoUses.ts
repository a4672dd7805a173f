/** What the diary says of photos: which ones it names, and that the others may go. */

import { isNative } from '../../core/platform/app'
import { quietly } from '../../core/platform/jobs'
import { recordOf, stringsOf } from '../../core/platform/outside'
import { KINDS } from '../../core/storage/diary'
import { delLocalPhoto } from '../../core/storage/photoFiles'
import { bookPhotoIds } from '../../core/sync/bookPhotos'
import { isNamedByWaiting } from '../../core/sync/outbox'
import { type Baby, babiesOf, localUser } from './baby'
import { milestonesOf } from './development'
import type { Diary } from './draft'

/** Those of an entry or a milestone. */
export const photosOfRow = (row: object): string[] => {
  const { photoId, foodPhotoId, maskId, photoIds } = recordOf(row)
  return stringsOf([photoId, foodPhotoId, maskId].concat(photoIds))
}

/** Those that show a child, and those in its books and milestones. */
export async function photosOfBaby(diary: Diary, baby: Baby): Promise<string[]> {
  const { photos, masks } = bookPhotoIds(baby.book)
  return [
    ...photosOfRow(baby),
    ...photos,
    ...masks,
    ...(await milestonesOf(diary, baby)).flatMap(photosOfRow),
  ]
}

/** All that the diary names anywhere. */
export async function photosInDiary(diary: Diary): Promise<Set<string>> {
  const user = recordOf(await localUser(diary))
  const scenes = Object.values(recordOf(user.scene)).map(recordOf)
  const photos = [...photosOfRow(user), ...scenes.flatMap(({ photo, sleep }) => stringsOf([photo, sleep]))]
  for (const baby of await babiesOf(diary)) photos.push(...(await photosOfBaby(diary, baby)))
  for (const kind of KINDS) photos.push(...(await diary.all(kind)).flatMap(photosOfRow))
  return new Set(photos)
}

/**
 * Deletes photos from this device that the diary has just stopped naming in one place, unless something else
 * still shows them, or a waiting write brings them to the service. They go after the change is kept.
 */
export function dropPhotos(diary: Diary, photos: readonly string[]): void {
  // A browser keeps none.
  if (photos.length === 0 || !isNative()) return
  diary.afterwards(async () => {
    const named = await photosInDiary(diary)
    const gone = new Set(photos.filter((photo) => !named.has(photo) && !isNamedByWaiting(photo)))
    for (const photo of gone) await quietly(() => delLocalPhoto(photo))
  })
}

/** The same for an entry that is gone, or that is now another. */
export function dropPhotosOfRow(diary: Diary, row: object, next: object = {}): void {
  const shown = photosOfRow(next)
  dropPhotos(
    diary,
    photosOfRow(row).filter((photo) => !shown.includes(photo)),
  )
}
