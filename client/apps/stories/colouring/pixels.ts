/** Pixels in a form that takes little room: a painted page is mostly large patches of one colour. */

export type Box = { x: number; y: number; w: number; h: number }

/** The four bytes of each pixel read as one number. */
export type Raster = { w: number; h: number; pixels: Uint32Array }

/** What an undo step puts back: the pixels of a box in raster order, as runs of equal colour. */
export type UndoPatch = Box & Runs

export type Runs = { lengths: Uint32Array<ArrayBuffer>; colours: Uint32Array<ArrayBuffer> }

const FIRST_RUNS = 4096

export function cutPatch({ w, pixels }: Raster, box: Box): UndoPatch {
  let lengths = new Uint32Array(FIRST_RUNS)
  let colours = new Uint32Array(FIRST_RUNS)
  let last = -1
  let colour = 0
  for (let row = box.y; row < box.y + box.h; row++) {
    const end = row * w + box.x + box.w
    for (let pixel = row * w + box.x; pixel < end; ) {
      const from = pixel
      const next = pixels[pixel] ?? 0
      while (pixel < end && pixels[pixel] === next) pixel++
      if (last < 0 || next !== colour) {
        colour = next
        last++
        if (last === lengths.length) {
          lengths = grown(lengths)
          colours = grown(colours)
        }
        colours[last] = colour
      }
      lengths[last] = (lengths[last] ?? 0) + pixel - from
    }
  }
  return { ...box, lengths: lengths.slice(0, last + 1), colours: colours.slice(0, last + 1) }
}

function grown(list: Uint32Array<ArrayBuffer>) {
  const larger = new Uint32Array(2 * list.length)
  larger.set(list)
  return larger
}

export function putPatch({ w, pixels }: Raster, { x, y, w: width, lengths, colours }: UndoPatch) {
  let row = y
  let column = 0
  for (let run = 0; run < lengths.length; run++) {
    const colour = colours[run] ?? 0
    for (let left = lengths[run] ?? 0; left > 0; ) {
      const length = Math.min(left, width - column)
      const from = row * w + x + column
      pixels.fill(colour, from, from + length)
      left -= length
      column += length
      if (column < width) continue
      column = 0
      row++
    }
  }
}
