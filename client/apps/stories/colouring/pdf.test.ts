import { PDFDocument, PDFName, PDFRawStream } from 'pdf-lib'
import { expect, test } from 'vitest'
import { paperSize, safeFileName } from './output'
import { type PdfStrip, pdfUnicodeText, writePdf } from './pdf'

const JPEG = new Uint8Array([0xff, 0xd8, 0x0a, 0x00, 0xff, 0xd9])

async function fileOf(...[count, pageAt, geometry, title]: Parameters<typeof writePdf>) {
  const pieces: Uint8Array<ArrayBuffer>[] = []
  for await (const piece of writePdf(count, pageAt, geometry, title)) pieces.push(piece)
  return new Uint8Array(await new Blob(pieces).arrayBuffer())
}
const a4 = {
  mm: paperSize('en-GB', false),
  px: [2480, 3508],
  trim: [0, 0],
  bleed: [0, 0],
} satisfies Parameters<typeof writePdf>[2]

test('a printed page is one picture on the paper of the country', async () => {
  const bytes = await fileOf(1, async () => JPEG, a4, 'Ёжик 🌙')
  const text = Buffer.from(bytes).toString('latin1')
  expect(text).toContain('/Length 36 >>\nstream\nq 595.276 0 0 841.89 0 0 cm /Im Do Q\nendstream')
  // Readers find each object by where the table says that it begins.
  const [, ...offsets] = [...text.matchAll(/^(\d{10}) \d{5} [nf] $/gm)].map(([, offset]) => Number(offset))
  expect(offsets.map((offset) => text.slice(offset, offset + 7))).toEqual(
    [1, 2, 3, 4, 5, 6].map((number) => `${number} 0 obj`),
  )
  expect(text.slice(Number(/startxref\n(\d+)/.exec(text)?.[1])).startsWith('xref\n0 7\n')).toBe(true)

  const read = await PDFDocument.load(bytes)
  expect(read.getTitle()).toBe('Ёжик 🌙')
  expect(read.getPage(0).getSize()).toEqual({ width: 595.276, height: 841.89 })
  const image = read.getPage(0).node.Resources()?.lookup(PDFName.of('XObject'))
  expect(String(image)).toContain('/Im 6 0 R')
  const streams = read.context.enumerateIndirectObjects().map(([, object]) => object)
  expect(streams.some((one) => one instanceof PDFRawStream && Buffer.from(one.contents).equals(JPEG))).toBe(
    true,
  )
})

test('a page can be made of strips', async () => {
  const strip = (x: number): PdfStrip => ({ jpeg: JPEG, px: [1240, 3508], x, w: 105 })
  const bytes = await fileOf(2, async () => [strip(0), strip(105)], a4, '')
  const text = Buffer.from(bytes).toString('latin1')
  expect(text).toContain('q 297.638 0 0 841.89 297.638 0 cm /Im1 Do Q')
  expect((await PDFDocument.load(bytes)).getPageCount()).toBe(2)
})

test('paper and file names', () => {
  expect(['en-US', 'es-MX', 'en-GB', 'es-419', 'fr-ca'].map((tag) => paperSize(tag, false)[0])).toEqual([
    215.9, 215.9, 210, 210, 215.9,
  ])
  expect(paperSize('ru', true)).toEqual([297, 210])
  expect(['a/b:c?', ' \\ ', 'Ёжик'].map(safeFileName)).toEqual(['a b c', 'coloring', 'Ёжик'])
  expect(pdfUnicodeText('')).toBe('<FEFF>')
})
