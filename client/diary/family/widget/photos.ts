/** The children's photos on the widget, each sent once. */

import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { setWidgetPhoto } from '../../../core/platform/widget'
import { photoUrl } from '../../../core/storage/photos'
import { type FamilyWork, familyWork, onFamilyLeft } from '../familyWork'
import { squarePicture } from '../pictures'

const PHOTO_PX = 400
const JPEG_QUALITY = 0.8
/** The widget that shows whichever child is open. */
const CURRENT = ''

type PhotoId = string | null | undefined

/** By child, the photo that the widget has; null for none. */
const sent = new Map<string, string | null>()
onFamilyLeft(() => sent.clear())

export const widgetPhotoJpeg = (url: string) => squarePicture(url, PHOTO_PX, 'image/jpeg', JPEG_QUALITY)

export const pushBabyPhoto = (photoId: PhotoId, work: FamilyWork = familyWork()) =>
  push(CURRENT, photoId, work)

/** An only child's photo is that of the open one. */
export async function pushBabyPhotos(
  babies: readonly { id: string; photoId?: PhotoId }[],
  work: FamilyWork = familyWork(),
): Promise<void> {
  if (babies.length < 2) return
  for (const { id, photoId } of babies) await push(id, photoId, work)
}

/** What can't be drawn now, or isn't taken, is tried with the next run; until then the one before stays. */
async function push(baby: string, photoId: PhotoId = null, work: FamilyWork): Promise<void> {
  if (!isNative() || sent.get(baby) === photoId) return
  const jpeg = photoId
    ? await work.step(() => quietly(async () => widgetPhotoJpeg(await photoUrl(photoId))))
    : null
  if (jpeg === undefined) return
  const isTaken = await work.step(() => setWidgetPhoto(jpeg, baby || undefined))
  if (isTaken) sent.set(baby, photoId)
}
