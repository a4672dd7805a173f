/** Pictures as the widget takes them. */

/** The middle of a picture, drawn as a small square; its bytes as text. */
export async function squarePicture(
  url: string,
  side: number,
  type: 'image/jpeg' | 'image/png',
  quality?: number,
): Promise<string> {
  const image = await createImageBitmap(await (await fetch(url)).blob())
  try {
    const canvas = document.createElement('canvas')
    canvas.width = side
    canvas.height = side
    const context = canvas.getContext('2d')
    if (!context) throw new Error('нет канваса')
    const { width, height } = image
    const part = Math.min(width, height)
    context.drawImage(image, (width - part) / 2, (height - part) / 2, part, part, 0, 0, side, side)
    return canvas.toDataURL(type, quality).replace(/^[^,]*,/, '')
  } finally {
    image.close()
  }
}
