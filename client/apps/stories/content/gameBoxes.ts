/** Where the things of a small game stand, in fractions of the picture. */

import type { Box, Point, SceneLayout } from '../../../../shared/stories/records'
import type { GameBand, GameKind, TraceShape } from './playTables'

/**
 * All four numbers are required here, while the code below takes a Box without a height as square
 * in its numbers.
 */
type FullBox = [x: number, y: number, width: number, height: number]
type GameBoxes = { prop: Box; hero: Box }

const HERO: FullBox = [0.6, 0.34, 0.26, 0.4]
const withHero = (...prop: FullBox): GameBoxes => ({ prop, hero: HERO })

/** The games that are played on a stage with a prop and a hero. */
export const GAME_BOXES = {
  wipe: withHero(0.475, 0.325, 0.51, 0.43),
  deliver: withHero(0.15, 0.355, 0.18, 0.27),
  shake: withHero(0.26, 0.395, 0.18, 0.27),
  echo: withHero(0.23, 0.395, 0.18, 0.27),
  loud: withHero(0.23, 0.395, 0.18, 0.27),
  note: withHero(0.16, 0.42, 0.3, 0.32),
  puzzle: withHero(0.52, 0.2, 0.39, 0.52),
  pair: withHero(0.06, 0.3, 0.44, 0.44),
  trace: withHero(0.08, 0.42, 0.5, 0.26),
  count: withHero(0.08, 0.4, 0.34, 0.3),
  sort: withHero(0.09, 0.21, 0.48, 0.5),
  tower: withHero(0.09, 0.22, 0.46, 0.48),
  care: withHero(0.08, 0.38, 0.4, 0.27),
  gift: withHero(0.08, 0.38, 0.4, 0.27),
  comfort: withHero(...HERO),
  body: { prop: HERO, hero: [0.52, 0.18, 0.36, 0.64] },
  say: withHero(0.47, 0.3, 0.12, 0.18),
  blow: withHero(0.1, 0.28, 0.26, 0.52),
} as const satisfies Partial<Record<GameKind, GameBoxes>>

/** A scene with such a game shows more than places to touch. */
export type StageKind = keyof typeof GAME_BOXES | 'route' | 'who'

/**
 * Object.hasOwn looks at the table's own keys alone, so a name such as "toString" is not taken for
 * a game.
 */
const isStaged = (kind: string): kind is keyof typeof GAME_BOXES => Object.hasOwn(GAME_BOXES, kind)

export function stageKind(game: string | undefined): StageKind | undefined {
  if (game === undefined) return undefined
  return game === 'route' || game === 'who' || isStaged(game) ? game : undefined
}

export function gameBoxes(
  kind: string | undefined,
  overrides?: Pick<SceneLayout, 'prop' | 'hero'>,
): GameBoxes | undefined {
  // The kinds 'route' and 'who' pass stageKind but have no boxes, so they give undefined here.
  if (kind === undefined || !isStaged(kind)) return undefined
  const { prop, hero } = GAME_BOXES[kind]
  // Each override replaces a whole box, independently of the other: a layout with only a prop
  // keeps the hero of the table.
  return { prop: overrides?.prop ?? prop, hero: overrides?.hero ?? hero }
}

/** Within the hero's box. */
const BODY_BOXES: Record<string, FullBox> = {
  ears: [0.05, 0, 0.9, 0.2],
  eyes: [0.2, 0.17, 0.6, 0.16],
  nose: [0.36, 0.3, 0.28, 0.14],
  tummy: [0.28, 0.52, 0.44, 0.28],
  paws: [0, 0.8, 1, 0.2],
  tail: [0.75, 0.6, 0.25, 0.3],
}

/**
 * The order matters, because bodyParts cuts from the end: band 3 with a count of 2 asks for nose
 * and eyes.
 */
const BODY_PARTS: Record<GameBand, readonly string[]> = {
  2: ['nose', 'eyes', 'ears'],
  3: ['nose', 'eyes', 'ears', 'paws', 'tummy'],
  4: ['nose', 'eyes', 'ears', 'paws', 'tummy'],
}

/**
 * An empty list counts as no list, and a count beyond the list's length gives just the parts there
 * are.
 */
export const bodyParts = (parts: readonly string[] | undefined, band: GameBand, count: number): string[] =>
  (parts?.length ? parts : BODY_PARTS[band]).slice(0, count)

export function bodyPartBox(part: string, hero: Box, overrides?: SceneLayout['parts']): Box | undefined {
  // An override is returned as it stands, in fractions of the picture, not of the hero.
  const override = overrides?.[part]
  if (override) return override
  const box = BODY_BOXES[part]
  if (!box) return undefined
  // The nose in the hero of 'body', [0.52, 0.18, 0.36, 0.64], starts at x = 0.52 + 0.36 × 0.36 =
  // 0.6496, rounded to 0.65, and at y = 0.18 + 0.3 × 0.64 = 0.372.
  const [heroX, heroY, heroWidth, heroHeight = heroWidth] = hero
  const [x, y, width, height] = box
  return [
    round(heroX + x * heroWidth),
    round(heroY + y * heroHeight),
    round(width * heroWidth),
    round(height * heroHeight),
  ]
}

const round = (value: number) => Math.round(value * 1000) / 1000

/**
 * Arc and wave need many short pieces to look round. The corners of the zigzag are its points
 * themselves, so more segments would mean more teeth.
 */
const TRACE_SEGMENTS: Record<TraceShape, number> = { line: 1, arc: 24, wave: 24, zigzag: 5 }

/** The path that a finger follows, inside the box. */
export function tracePath(shape: TraceShape, box: Box): Point[] {
  const [x, y, width, height = width] = box
  const segments = TRACE_SEGMENTS[shape]
  // One point more than segments, so that both ends are on the path: a line has two points, a
  // zigzag six.
  return Array.from({ length: segments + 1 }, (_, index) => {
    const along = index / segments
    return [round(x + width * along), round(y + height * traceHeight(shape, along, index))]
  })
}

/**
 * A fraction of the box's height, added to its y. The arc goes 1, 0, 1; the wave starts and ends
 * at 0.5 and swings one and a half times between 0 and 1; the zigzag starts at 1 and, after five
 * segments, ends at 0.
 */
function traceHeight(shape: TraceShape, along: number, index: number): number {
  if (shape === 'line') return 0.5
  if (shape === 'arc') return 1 - Math.sin(along * Math.PI)
  if (shape === 'wave') return 0.5 - 0.5 * Math.sin(3 * along * Math.PI)
  return index % 2 === 0 ? 1 : 0
}
