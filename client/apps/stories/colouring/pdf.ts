/** Writes PDF files of JPEG pictures and nothing else, piece by piece: the whole file never stands in memory. */

const POINTS_PER_MM = 72 / 25.4

type Pair = [width: number, height: number]

export type PdfGeometry = {
  /** Of every page, in millimetres. */
  mm: Pair
  /** Of a picture that fills a page. */
  px: Pair
  /** From each side, in millimetres. */
  trim: Pair
  bleed: Pair
}

/** A picture as high as the page. */
export type PdfStrip = {
  jpeg: Uint8Array<ArrayBuffer>
  px: Pair
  /** In millimetres. */
  x: number
  w: number
}

type PageProvider = (index: number) => Promise<Uint8Array<ArrayBuffer> | PdfStrip[]>

export async function* writePdf(
  pageCount: number,
  pageAt: PageProvider,
  { mm, px, trim, bleed }: PdfGeometry,
  title: string,
): AsyncGenerator<Uint8Array<ArrayBuffer>, void> {
  const [width, height] = [mm[0] * POINTS_PER_MM, mm[1] * POINTS_PER_MM]
  const box = ([x, y]: Pair) => {
    const [left, top] = [x * POINTS_PER_MM, y * POINTS_PER_MM]
    return `[${[left, top, width - left, height - top].map(pdfNumber).join(' ')}]`
  }
  /** Where each object begins, by its number. */
  const offsets: number[] = []
  let written = 0
  const out = (piece: string | Uint8Array<ArrayBuffer>) => {
    const bytes = typeof piece === 'string' ? new TextEncoder().encode(piece) : piece
    written += bytes.length
    return bytes
  }
  const object = (number: number, body: string) => {
    offsets[number] = written
    return out(`${number} 0 obj\n${body}\nendobj\n`)
  }

  yield out('%PDF-1.4\n%')
  yield out(new Uint8Array([0xe2, 0xe3, 0xcf, 0xd3, 0x0a]))

  const pages: number[] = []
  let next = 4
  for (let index = 0; index < pageCount; index++) {
    const given = await pageAt(index)
    const strips = Array.isArray(given) ? given : [{ jpeg: given, px, x: 0, w: mm[0] }]
    const page = next
    const content = page + 1
    const images = strips.map((strip, at) => ({
      ...strip,
      name: strips.length === 1 ? '/Im' : `/Im${at}`,
      number: content + 1 + at,
    }))
    next = content + 1 + strips.length
    pages.push(page)

    const names = images.map(({ name, number }) => `${name} ${number} 0 R`).join(' ')
    yield object(
      page,
      `<< /Type /Page /Parent 2 0 R /MediaBox ${box([0, 0])} /BleedBox ${box(bleed)} /TrimBox ${box(trim)} ` +
        `/Resources << /XObject << ${names} >> >> /Contents ${content} 0 R >>`,
    )
    const lines = images
      .map(({ name, x, w }) => {
        const [wide, high, left] = [w * POINTS_PER_MM, height, x * POINTS_PER_MM].map(pdfNumber)
        return `q ${wide} 0 0 ${high} ${left} 0 cm ${name} Do Q`
      })
      .join('\n')
    yield object(content, `<< /Length ${lines.length} >>\nstream\n${lines}\nendstream`)
    for (const { number, jpeg, px: size } of images) {
      offsets[number] = written
      yield out(
        `${number} 0 obj\n<< /Type /XObject /Subtype /Image /Width ${size[0]} /Height ${size[1]} ` +
          `/ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode /Length ${jpeg.length} >>\nstream\n`,
      )
      yield out(jpeg)
      yield out('\nendstream\nendobj\n')
    }
  }

  yield object(1, '<< /Type /Catalog /Pages 2 0 R >>')
  yield object(
    2,
    `<< /Type /Pages /Kids [${pages.map((page) => `${page} 0 R`).join(' ')}] /Count ${pageCount} >>`,
  )
  yield object(3, `<< /Title ${pdfUnicodeText(title)} /Producer (Pemra Baby) >>`)

  const tableAt = written
  const entries = offsets.slice(1).map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`)
  yield out(`xref\n0 ${next}\n0000000000 65535 f \n${entries.join('')}`)
  yield out(`trailer\n<< /Size ${next} /Root 1 0 R /Info 3 0 R >>\nstartxref\n${tableAt}\n%%EOF\n`)
}

/** Three decimals at most, and no idle zeros. */
export const pdfNumber = (value: number) => String(Number(value.toFixed(3)))

export function pdfUnicodeText(text: string): string {
  const units = Array.from({ length: text.length }, (_, at) =>
    text.charCodeAt(at).toString(16).padStart(4, '0'),
  )
  return `<FEFF${units.join('')}>`
}
