/** Pictures from the family's camera, made fit for sending. */

import { ApiError } from '../request/errors'
import { translate } from '../text/catalogue'
import { quietly } from './jobs'

const LONGEST_SIDE = 1600
const JPEG_QUALITY = 0.8

/** A JPEG no larger than `longestSide`; what was transparent becomes white. */
export async function downscaleImage(picture: Blob, longestSide = LONGEST_SIDE): Promise<Blob> {
  // A picture that can't be decoded gives undefined here, so the caller gets the same translated
  // error as for a later failure.
  const image = await quietly(() => createImageBitmap(picture))
  if (!image) throw notProcessed()
  try {
    // The 1 keeps small pictures from being enlarged. 4000 × 3000 gets the scale 0.4 and becomes
    // 1600 × 1200.
    const scale = Math.min(1, longestSide / Math.max(image.width, image.height))
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(image.width * scale)
    canvas.height = Math.round(image.height * scale)
    const context = canvas.getContext('2d')
    if (!context) throw notProcessed()
    // JPEG has no transparency, so the white must be painted before the picture.
    context.fillStyle = '#fff'
    context.fillRect(0, 0, canvas.width, canvas.height)
    context.drawImage(image, 0, 0, canvas.width, canvas.height)
    return await new Promise((resolve, reject) => {
      // An encoder that fails hands over null; an empty result counts as failure too.
      const take = (jpeg: Blob | null) => (jpeg?.size ? resolve(jpeg) : reject(notProcessed()))
      canvas.toBlob(take, 'image/jpeg', JPEG_QUALITY)
    })
  } finally {
    // Frees the decoded pixels, also after an error.
    image.close()
  }
}

/** The bytes of a file as text. */
export function blobToBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    // Cuts the data URL's head up to its first comma, leaving only the Base64.
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''))
    reader.onerror = () => reject(notProcessed())
    reader.readAsDataURL(blob)
  })
}

const notProcessed = () => new ApiError(400, translate('err.photoProcess'), false, 'err.photoProcess')
