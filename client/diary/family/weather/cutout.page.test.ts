/*
 * Draws a photo and its mask, has clothesCutout cut the garment out, and reads single pixels back
 * from the picture at the returned address.
 */
import { expect, it } from 'vitest'
import { clothesCutout } from './cutout'

/** A picture of one colour, with a square of another one in its upper left corner. */
function picture(ground: string, square: string): Promise<Blob> {
  const canvas = new OffscreenCanvas(100, 100)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('canvas')
  context.fillStyle = ground
  context.fillRect(0, 0, 100, 100)
  context.fillStyle = square
  context.fillRect(0, 0, 40, 40)
  return canvas.convertToBlob()
}

it('leaves nothing of a photo but the garment, which fills the picture', async () => {
  const url = await clothesCutout(await picture('blue', 'red'), await picture('black', 'white'))
  const image = await createImageBitmap(await (await fetch(url)).blob())
  const { width: side } = image
  const context = new OffscreenCanvas(side, side).getContext('2d')
  context?.drawImage(image, 0, 0)
  const colourAt = (part: number) => [
    ...(context?.getImageData(Math.floor(part * side), side >> 1, 1, 1).data ?? []),
  ]
  // The 40 px square gives a side of round(40 / 0.91) = 44, which leaves about 2 clear pixels at
  // each edge.
  expect(colourAt(0)).toEqual([0, 0, 0, 0])
  // These are columns 6, 22 and 37 of 44, well inside the garment.
  for (const part of [0.15, 0.5, 0.85]) expect(colourAt(part)).toEqual([255, 0, 0, 255])
})
