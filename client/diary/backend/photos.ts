/** Photos that are posted while the diary lives on this device alone. */

import { newUuid } from '../../core/platform/app'
import { ApiError } from '../../core/request/errors'
import { writeLocalPhoto } from '../../core/storage/photoFiles'
import { saved } from '../../core/storage/saved'
import { translate } from '../../core/text/catalogue'
import { babiesOf, localUser } from './baby'
import { type Diary, type DiaryStore, diaryOnDevice } from './draft'
import { bumpWriteCount, changeDiary } from './router'

/** Answers as the service does. For a diary that is being moved, it counts as a write. */
export async function storeLocalPhoto(path: string, photo: Blob, store = diaryOnDevice): Promise<unknown> {
  // Counted before and after, and through finally also when the route fails, so a count taken
  // while the photo is being stored no longer matches once that is over.
  bumpWriteCount()
  try {
    return await localPhotoRoute(path, photo, store)
  } finally {
    bumpWriteCount()
  }
}

async function localPhotoRoute(path: string, photo: Blob, store: DiaryStore): Promise<unknown> {
  // The slice drops the empty part before the leading slash: '/babies/otto/photo' gives babies,
  // otto and photo.
  const [place, owner = '', what] = path.split('/').slice(1)
  if (place === 'photos' && what === undefined) {
    await saved(() => writeLocalPhoto(owner, photo))
    return { ok: true }
  }
  const photoId = newUuid()
  // The file comes first: if it cannot be written, the diary is not changed to name a photo that
  // is missing.
  await saved(() => writeLocalPhoto(photoId, photo))
  await changeDiary(async (diary) => {
    if (path === '/me/photo') await showUser(diary, photoId)
    else if (place === 'babies' && what === 'photo') await showBaby(diary, owner, photoId)
    else throw new ApiError(500, translate('err.server'))
  }, store)
  return { photoId }
}

async function showUser(diary: Diary, photoId: string) {
  const user = await localUser(diary)
  if (!user) throw new ApiError(401, translate('err.auth'))
  diary.setMeta('user', { ...user, photoId })
}

async function showBaby(diary: Diary, id: string, photoId: string) {
  const babies = await babiesOf(diary)
  // Without this check an unknown id would leave the list as it was, and the upload would be
  // answered as if a child showed it.
  if (!babies.some((baby) => baby.id === id)) throw new ApiError(404, translate('err.babyMissing'))
  diary.setMeta(
    'babies',
    babies.map((baby) => (baby.id === id ? { ...baby, photoId } : baby)),
  )
}
