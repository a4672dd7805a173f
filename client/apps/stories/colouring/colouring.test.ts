/*
 * Checks the page logic on tiny made-up pages: how segmentRegions shares pixels out among parts,
 * whether cutPatch and putPatch restore a raster, and what the colour helpers return. Pages are
 * written as rows of text, turned into RGBA bytes and handed to segmentRegions, whose flat owner
 * array is cut back into rows for comparison. No canvas is needed, as the code under test works on
 * plain arrays.
 */
import { expect, test } from 'vitest'
import { EXTENDED_PALETTE, extractPalette, hexToHsl, hslToHex, pushRecent, soundColours } from './colours'
import { cutPatch, putPatch } from './pixels'
import { segmentRegions } from './regions'

/** A page from a drawing: `#` is ink. */
function regionsOf(...rows: string[]) {
  // The first row sets the width for the whole page, so rows must be equally long.
  const width = rows[0]?.length ?? 0
  const rgba = rows.flatMap((row) =>
    [...row].flatMap((dot) => (dot === '#' ? [0, 0, 0, 255] : [255, 255, 255, 255])),
  )
  return segmentRegions(new Uint8ClampedArray(rgba), width, rows.length)
}
const owners = ({ owner, w }: ReturnType<typeof regionsOf>) =>
  Array.from({ length: owner.length / w }, (_, row) => [...owner.subarray(row * w, (row + 1) * w)].join(''))

test('a line keeps two parts apart, also with a gap of two pixels, and is shared between them', () => {
  const closed = regionsOf('....#....', '....#....', '.........', '.........', '....#....', '....#....')
  // The ink column ends up with the left part: five columns of 0, four of 1, and no pixel left
  // without an owner.
  expect(owners(closed)).toEqual(Array(6).fill('000001111'))
  // Part n has the places start[n] up to start[n + 1] in px: 5 × 6 = 30 pixels, then 4 × 6 = 24.
  expect([...closed.start]).toEqual([0, 30, 54])
  // Four numbers a part: left, top, right, bottom, with the last column and row included.
  expect([...closed.box]).toEqual([0, 0, 4, 5, 5, 0, 8, 5])
  expect([...closed.px.subarray(30, 35)]).toEqual([5, 6, 7, 8, 14])

  // Three open rows instead of two: the gap is now a way through, and both sides become one part.
  const open = regionsOf(
    '....#....',
    '....#....',
    '.........',
    '.........',
    '.........',
    '....#....',
    '....#....',
  )
  expect(open.count).toBe(1)
})

test('a part that runs around a corner is one, and a speck belongs to what is around it', () => {
  const bay = regionsOf(
    '.......',
    '.......',
    '..###..',
    '..#.#..',
    '..#.#..',
    '..###..',
    '.......',
    '.......',
  )
  expect([bay.count, ...new Set(bay.owner)]).toEqual([1, 0])
  const legs = regionsOf('...#...', '...#...', '...#...', '.......', '.......', '.......')
  expect([...new Set(legs.owner)]).toEqual([0])
  // With nothing but ink there is no part to give the pixels to, so they keep -1.
  const ink = regionsOf('###', '###')
  expect([ink.count, ink.px.length, ...new Set(ink.owner)]).toEqual([0, 0, -1])
})

test('an undo step puts back exactly what was there', () => {
  // The first 9,000 pixels all differ and the rest are alike, so the box, which starts in row 20,
  // holds both kinds: row 45 is where they change.
  const pixels = Uint32Array.from({ length: 20_000 }, (_, at) => (at < 9_000 ? at : 7))
  const raster = { w: 200, h: 100, pixels: pixels.slice() }
  const box = { x: 3, y: 20, w: 190, h: 60 }
  const patch = cutPatch(raster, box)
  for (let row = 20; row < 80; row++) raster.pixels.fill(1, row * 200 + 3, row * 200 + 193)
  putPatch(raster, patch)
  expect(raster.pixels).toEqual(pixels)
  // 190 × 60 equal pixels make a single run, which goes on across the ends of the rows.
  expect(cutPatch({ ...raster, pixels: new Uint32Array(20_000) }, box).lengths).toHaveLength(1)
})

test('colours', () => {
  expect(EXTENDED_PALETTE).toHaveLength(48)
  expect(EXTENDED_PALETTE.slice(0, 3)).toEqual(['#861313', '#864913', '#957d04'])
  for (const colour of ['#3949ab', '#fdd835']) {
    expect(hexToHsl(hslToHex(...hexToHsl(colour)))).toEqual(hexToHsl(colour))
  }
  expect(pushRecent(['#111111', '#222222', '#333333'], '#222222', 2)).toEqual(['#222222', '#111111'])
  expect(soundColours(['#E53935', 'red', '#12345', 5, 'url(x)'])).toEqual(['#e53935'])
  expect(soundColours(undefined)).toEqual([])
})

test('a page begins with the colours of its picture, and its paper is none of them', () => {
  const picture = (...colours: number[][]) => new Uint8ClampedArray(colours.flatMap((rgb) => [...rgb, 255]))
  const [white, red, pale, blue] = [
    [250, 250, 250],
    [200, 30, 30],
    [205, 35, 35],
    [20, 40, 200],
  ]
  const palette = extractPalette(picture(white, white, white, red, red, pale, blue), 8, 0)
  // White is too light, and the pale red lies too near the red; hues 0 and 235 remain.
  expect(palette.map((colour) => hexToHsl(colour)[0])).toEqual([0, 235])
  expect(extractPalette(picture(white, white))).toEqual([])
})
