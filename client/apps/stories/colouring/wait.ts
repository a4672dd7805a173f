/** What happens while a page is drawn: the time left, and drops that burst. */

const EXPECTED_S = 22
const LATE_S = 15
const MOST_DROPS = 15

export const DROP_COLOURS = [
  '#ff6b6b',
  '#ffb84d',
  '#ffd84d',
  '#6fd08c',
  '#4cc3ff',
  '#7c8cff',
  '#c77dff',
  '#ff7eb6',
]

export type Drop = {
  id: number
  /** Percent of the board's width. */
  x: number
  size: number
  colour: string
  ms: number
  /** To each side, in px. */
  sway: number
}

/** In percent; it slows down instead of reaching the end before the page does. */
export const waitProgress = (seconds: number) =>
  seconds <= EXPECTED_S
    ? (92 * seconds) / EXPECTED_S
    : 92 + 7 * (1 - Math.exp(-(seconds - EXPECTED_S) / LATE_S))

/** Nothing once it takes longer than expected. */
export const secondsLeft = (seconds: number) =>
  seconds <= EXPECTED_S ? Math.max(1, Math.ceil(EXPECTED_S - seconds)) : undefined

export function nextDrop(id: number, random = Math.random): Drop {
  const [x, size, ms, sway] = [random(), random(), random(), random()]
  return {
    id,
    x: 6 + 74 * x,
    size: 56 + 36 * size,
    colour: DROP_COLOURS[id % DROP_COLOURS.length] ?? '#ff6b6b',
    ms: 5200 + 2600 * ms,
    sway: (sway - 0.5) * 40,
  }
}

export const withDrop = (drops: readonly Drop[], drop: Drop) => [...drops, drop].slice(-MOST_DROPS)

const POINTS = 16
const BUMPS = 3
const DROPLETS = 4
const STEP = 16807
const MODULUS = 2147483647
const TURN = 2 * Math.PI

export const newSeed = () => 1 + Math.floor(Math.random() * (MODULUS - 2))

/** The outline of a splat of paint around a point; the same for the same seed. */
export function splatPath(cx: number, cy: number, radius: number, seed: number): string {
  let state = seed
  const draw = () => {
    state = (state * STEP) % MODULUS
    return state / MODULUS
  }

  const factors = Array.from({ length: POINTS }, () => 0.86 + 0.14 * draw())
  for (let bump = 0; bump < BUMPS; bump++) {
    const at = Math.floor(draw() * POINTS)
    factors[at] = 1.22 + 0.18 * draw()
    for (const side of [(at + POINTS - 1) % POINTS, (at + 1) % POINTS]) {
      factors[side] = Math.max(factors[side] ?? 0, 1.02 + 0.08 * draw())
    }
  }

  const points = factors.map((factor, at) => {
    const angle = (at / POINTS) * TURN
    return {
      x: tenth(cx + radius * factor * Math.cos(angle)),
      y: tenth(cy + radius * factor * Math.sin(angle)),
    }
  })
  const point = (at: number) => points[at % POINTS] ?? { x: cx, y: cy }
  const between = (at: number) =>
    `${tenth((point(at).x + point(at + 1).x) / 2)} ${tenth((point(at).y + point(at + 1).y) / 2)}`
  const curves = points.map((_, at) => `Q${point(at + 1).x} ${point(at + 1).y} ${between(at + 1)}`)

  const droplets = Array.from({ length: DROPLETS }, () => {
    const [angle, distance, size] = [
      draw() * TURN,
      radius * (1.55 + 0.5 * draw()),
      radius * (0.08 + 0.1 * draw()),
    ]
    const r = tenth(size)
    const left = tenth(cx + distance * Math.cos(angle) - r)
    const y = tenth(cy + distance * Math.sin(angle))
    return `M${left} ${y}a${r} ${r} 0 1 0 ${tenth(2 * r)} 0a${r} ${r} 0 1 0 ${tenth(-2 * r)} 0Z`
  })
  return `M${between(0)}${curves.join('')}Z${droplets.join('')}`
}

const tenth = (value: number) => Math.round(value * 10) / 10
