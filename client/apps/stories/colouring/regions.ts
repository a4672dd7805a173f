/** The parts of a colouring page that one tap fills. */

const WALL_BELOW = 200_000
const SMALLEST_SHARE = 0.0002
const SMALLEST_PX = 4
/** So many rows are looked at before the page may have its turn. */
const ROWS_AT_ONCE = 24

export type RegionMap = {
  w: number
  h: number
  count: number
  /** The region of each pixel in raster order, or -1. */
  owner: Int32Array
  /** Where the pixels of each region begin in `px`; the last entry is where they end. */
  start: Int32Array
  /** The pixels by region. */
  px: Int32Array
  /** Left, top, right and bottom of each region, all inside it. */
  box: Int32Array
}

/** RGBA bytes of some rows of the picture. */
export type ReadRows = (top: number, rows: number) => Uint8ClampedArray

/** Finds the parts that lines enclose, in one go. */
export function segmentRegions(pixels: Uint8ClampedArray, w: number, h: number): RegionMap {
  const work = findRegions((top, rows) => pixels.subarray(top * w * 4, (top + rows) * w * 4), w, h)
  for (;;) {
    const { done, value } = work.next()
    if (done) return value
  }
}

/** The same in small steps, between which the page can answer a finger. */
export function* findRegions(readRows: ReadRows, w: number, h: number): Generator<void, RegionMap> {
  const walls = yield* thickWalls(readRows, w, h)
  const owner = new Int32Array(w * h).fill(-1)
  const count = yield* label(walls, owner, w, h)
  if (count > 0) yield* grow(owner, w, h)
  return yield* group(owner, count, w, h)
}

/** Marks the lines, one pixel wider than they are drawn: that closes small gaps. */
function* thickWalls(readRows: ReadRows, w: number, h: number): Generator<void, Uint8Array> {
  const walls = new Uint8Array(w * h)
  for (let top = 0; top < h; top += ROWS_AT_ONCE) {
    const rows = Math.min(ROWS_AT_ONCE, h - top)
    const rgba = readRows(top, rows)
    let pixel = top * w
    for (let row = top; row < top + rows; row++) {
      for (let x = 0; x < w; x++, pixel++) {
        const at = (pixel - top * w) * 4
        const light = 299 * (rgba[at] ?? 0) + 587 * (rgba[at + 1] ?? 0) + 114 * (rgba[at + 2] ?? 0)
        if (light >= WALL_BELOW) continue
        walls[pixel] = 1
        if (x > 0) walls[pixel - 1] = 1
        if (x < w - 1) walls[pixel + 1] = 1
        if (row > 0) walls[pixel - w] = 1
        if (row < h - 1) walls[pixel + w] = 1
      }
    }
    yield
  }
  return walls
}

/** Numbers the free parts that are large enough, in the order in which a reader of the rows meets them. */
function* label(walls: Uint8Array, owner: Int32Array, w: number, h: number): Generator<void, number> {
  /** The free stretches of all rows: where each begins and ends, and one earlier stretch that it touches. */
  const begins: number[] = []
  const ends: number[] = []
  const touches: number[] = []
  const rootOf = (stretch: number) => {
    let root = stretch
    for (let next = touches[root] ?? root; next !== root; next = touches[root] ?? root) {
      touches[root] = touches[next] ?? next
      root = next
    }
    return root
  }

  let above = 0
  for (let row = 0; row < h; row++) {
    const first = begins.length
    const rowEnd = (row + 1) * w
    for (let pixel = row * w; pixel < rowEnd; pixel++) {
      if (walls[pixel]) continue
      const begin = pixel
      while (pixel < rowEnd && !walls[pixel]) pixel++
      const stretch = begins.length
      begins.push(begin)
      ends.push(pixel)
      touches.push(stretch)
      while (above < first && (ends[above] ?? 0) + w <= begin) above++
      for (let other = above; other < first && (begins[other] ?? 0) + w < pixel; other++) {
        const [one, two] = [rootOf(stretch), rootOf(other)]
        // The earliest stretch stands for the whole part.
        touches[Math.max(one, two)] = Math.min(one, two)
      }
    }
    above = first
    if (row % ROWS_AT_ONCE === 0) yield
  }

  const sizes = new Int32Array(begins.length)
  for (let stretch = 0; stretch < begins.length; stretch++) {
    const root = rootOf(stretch)
    sizes[root] = (sizes[root] ?? 0) + (ends[stretch] ?? 0) - (begins[stretch] ?? 0)
  }
  const smallest = Math.max(SMALLEST_PX, w * h * SMALLEST_SHARE)
  const numbers = new Int32Array(begins.length).fill(-1)
  let count = 0
  for (let stretch = 0; stretch < begins.length; stretch++) {
    const root = rootOf(stretch)
    if ((sizes[root] ?? 0) < smallest) continue
    if (root === stretch) numbers[root] = count++
    owner.fill(numbers[root] ?? -1, begins[stretch], ends[stretch])
  }
  yield
  return count
}

/** Lets the parts grow over lines and specks until they meet, all at the same pace. */
function* grow(owner: Int32Array, w: number, h: number): Generator<void, void> {
  const queue: number[] = []
  const isFree = (pixel: number) => owner[pixel] === -1
  for (let row = 0, pixel = 0; row < h; row++) {
    for (let x = 0; x < w; x++, pixel++) {
      if (isFree(pixel)) continue
      const isRim =
        (x > 0 && isFree(pixel - 1)) ||
        (x < w - 1 && isFree(pixel + 1)) ||
        (row > 0 && isFree(pixel - w)) ||
        (row < h - 1 && isFree(pixel + w))
      if (isRim) queue.push(pixel)
    }
    if (row % ROWS_AT_ONCE === 0) yield
  }

  const lastRow = w * (h - 1)
  for (let at = 0; at < queue.length; at++) {
    const pixel = queue[at] ?? 0
    const region = owner[pixel] ?? -1
    const x = pixel % w
    const take = (other: number) => {
      if (owner[other] !== -1) return
      owner[other] = region
      queue.push(other)
    }
    if (x > 0) take(pixel - 1)
    if (x < w - 1) take(pixel + 1)
    if (pixel >= w) take(pixel - w)
    if (pixel < lastRow) take(pixel + w)
    if (at % (ROWS_AT_ONCE * w) === 0) yield
  }
}

/** Lists the pixels of each region, and the box that they lie in. */
function* group(owner: Int32Array, count: number, w: number, h: number): Generator<void, RegionMap> {
  const start = new Int32Array(count + 1)
  const box = new Int32Array(4 * count)
  for (let region = 0; region < count; region++) box.set([w, h, -1, -1], 4 * region)
  const map = { w, h, count, owner, start, px: new Int32Array(count > 0 ? w * h : 0), box }
  if (count === 0) return map

  const sizes = new Int32Array(count)
  for (let row = 0; row < h; row++) {
    for (let x = 0; x < w; ) {
      const from = x
      const region = owner[row * w + x] ?? 0
      while (x < w && owner[row * w + x] === region) x++
      sizes[region] = (sizes[region] ?? 0) + x - from
      const at = 4 * region
      if (from < (box[at] ?? 0)) box[at] = from
      if (row < (box[at + 1] ?? 0)) box[at + 1] = row
      if (x - 1 > (box[at + 2] ?? 0)) box[at + 2] = x - 1
      box[at + 3] = row
    }
    if (row % ROWS_AT_ONCE === 0) yield
  }
  for (let region = 0; region < count; region++)
    start[region + 1] = (start[region] ?? 0) + (sizes[region] ?? 0)

  const next = start.slice()
  for (let pixel = 0; pixel < w * h; pixel++) {
    const region = owner[pixel] ?? 0
    const at = next[region] ?? 0
    map.px[at] = pixel
    next[region] = at + 1
    if (pixel % (ROWS_AT_ONCE * w) === 0) yield
  }
  return map
}
