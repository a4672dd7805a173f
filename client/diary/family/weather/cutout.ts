/** A garment cut out of its photo, to be shown instead of a drawing of one. */

import { photoUrl } from '../../../core/storage/photos'
import { onFamilyLeft } from '../familyWork'

const LARGEST_PX = 512
/** How much of the picture the garment fills. */
const FILLED = 0.91
/** Darker than this, the mask leaves nothing of the photo. */
const SEEN = 16
/** The garment reaches as far as the mask is brighter than this. */
const SOLID = 32

function canvasOf(width: number, height: number) {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('нет canvas')
  return { canvas, context }
}

type Box = { left: number; top: number; width: number; height: number }

/** The smallest box around the garment, by the red of the mask. */
function boxIn({ data, width, height }: ImageData): Box {
  let [left, top, right, bottom] = [width, height, -1, -1]
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      if ((data[(y * width + x) * 4] ?? 0) <= SOLID) continue
      left = Math.min(left, x)
      right = Math.max(right, x)
      top = Math.min(top, y)
      bottom = y
    }
  }
  if (right < 0) throw new Error('пустая маска')
  return { left, top, width: right - left + 1, height: bottom - top + 1 }
}

/** The address of a square picture with the garment alone. */
export async function clothesCutout(photo: Blob, mask: Blob): Promise<string> {
  const images = await Promise.all([createImageBitmap(photo), createImageBitmap(mask)])
  try {
    const [photoImage, maskImage] = images
    const { width, height } = photoImage
    const { canvas, context } = canvasOf(width, height)
    context.drawImage(maskImage, 0, 0, width, height)
    const masked = context.getImageData(0, 0, width, height)
    const box = boxIn(masked)

    context.clearRect(0, 0, width, height)
    context.drawImage(photoImage, 0, 0)
    const pixels = context.getImageData(0, 0, width, height)
    for (let index = 0; index < pixels.data.length; index += 4) {
      const seen = masked.data[index] ?? 0
      pixels.data[index + 3] = seen > SEEN ? seen : 0
    }
    context.putImageData(pixels, 0, 0)

    const longest = Math.max(box.width, box.height)
    const side = Math.min(LARGEST_PX, Math.round(longest / FILLED))
    const scale = (side * FILLED) / longest
    const picture = canvasOf(side, side)
    const [w, h] = [box.width * scale, box.height * scale]
    const [x, y] = [(side - w) / 2, (side - h) / 2]
    picture.context.drawImage(canvas, box.left, box.top, box.width, box.height, x, y, w, h)
    const png = await new Promise<Blob | null>((done) => picture.canvas.toBlob(done, 'image/png'))
    if (!png) throw new Error('нет PNG')
    return URL.createObjectURL(png)
  } finally {
    for (const image of images) image.close()
  }
}

const cutouts = new Map<string, Promise<string>>()

/** Cuts each pair of a photo and its mask once. */
export function cutoutOf(photoId: string, maskId: string): Promise<string> {
  const key = `${photoId}:${maskId}`
  const known = cutouts.get(key)
  if (known) return known
  const files = [photoId, maskId].map(async (id) => (await fetch(await photoUrl(id))).blob())
  const cutout = Promise.all(files).then(([photo, mask]) => {
    if (!photo || !mask) throw new Error('нет снимка')
    return clothesCutout(photo, mask)
  })
  cutouts.set(key, cutout)
  return cutout
}

onFamilyLeft(() => {
  for (const cutout of cutouts.values()) cutout.then(URL.revokeObjectURL, () => {})
  cutouts.clear()
})
