/** Pictures of the family's own clothes on the widget, each sent once. */

import { quietly } from '../../../core/platform/jobs'
import { setWidgetClothes } from '../../../core/platform/widget'
import { byText } from '../../rules/records'
import { type FamilyWork, familyWork, onFamilyLeft } from '../familyWork'
import { squarePicture } from '../pictures'
import type { Garment } from './advice'
import { cutoutOf } from './cutout'

const ICON_PX = 96

/** By child, the garments that its card shows. */
const shown = new Map<string, Garment[]>()
/** By garment, the photo and mask of the picture that the widget has. */
const sent = new Map<string, string>()
let kept = ''
onFamilyLeft(() => {
  shown.clear()
  sent.clear()
  kept = ''
})

const photoOf = ({ photoId, maskId }: Garment) => `${photoId}:${maskId}`

export async function clothesIcon({ photoId, maskId }: Garment): Promise<string> {
  if (!photoId || !maskId) throw new Error('нет снимка')
  return squarePicture(await cutoutOf(photoId, maskId), ICON_PX, 'image/png')
}

type Card = { items: readonly { own?: string }[] }

/** What can't be drawn now, or isn't taken, is tried with the next call. */
export async function pushClothesPictures(
  babyId: string,
  { items }: Card,
  clothes: readonly Garment[],
  work: FamilyWork = familyWork(),
): Promise<void> {
  work.check()
  const own = new Set(items.flatMap((item) => item.own ?? []))
  const rows = clothes.filter(({ id }) => own.has(id))
  shown.set(babyId, rows)
  const keep = [...new Set([...shown.values()].flat().map(({ id }) => id))].sort(byText)
  for (const id of sent.keys()) if (!keep.includes(id)) sent.delete(id)

  const drawn = new Map<string, { row: Garment; picture: string }>()
  for (const row of rows.filter((one) => sent.get(one.id) !== photoOf(one))) {
    const picture = await work.step(() => quietly(() => clothesIcon(row)))
    if (picture) drawn.set(row.id, { row, picture })
  }
  if (drawn.size === 0 && keep.join() === kept) return
  const pictures = Object.fromEntries([...drawn].map(([id, { picture }]) => [id, picture]))
  if (!(await work.step(() => setWidgetClothes(pictures, keep)))) return
  for (const { row } of drawn.values()) sent.set(row.id, photoOf(row))
  kept = keep.join()
}
