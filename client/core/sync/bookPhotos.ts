import { listOf, recordOf } from '../platform/outside'

/** The photos that a child's photo books show, and the masks that some of them are cut out with. */
export function bookPhotoIds(books: unknown): { photos: string[]; masks: string[] } {
  const photos: unknown[] = []
  const masks: unknown[] = []
  for (const book of Object.values(recordOf(books)).map(recordOf)) {
    photos.push(book.cover, book.backPhoto, book.birthPhoto)
    for (const month of Object.values(recordOf(book.months))) photos.push(...listOf(recordOf(month).photos))
    for (const [photo, mask] of Object.entries(recordOf(book.cutout))) {
      photos.push(photo)
      masks.push(mask)
    }
  }
  return { photos: idsIn(photos), masks: idsIn(masks) }
}

const idsIn = (values: unknown[]) => [
  ...new Set(values.filter((value): value is string => typeof value === 'string' && value !== '')),
]
