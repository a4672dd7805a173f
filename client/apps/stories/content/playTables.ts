/** The small games of play stories: how big they are for each age, and what they practise. */

import { clamp } from '../../../core/platform/numbers'

export type GameBand = 2 | 3 | 4

/**
 * Fractions between the limits belong to the middle band, so 2.5 and 3.5 years both give 3.
 */
export function gameAgeBand(years: number): GameBand {
  if (years <= 2) return 2
  return years >= 4 ? 4 : 3
}
export const isOldestBand = (band: number) => band >= 4

/**
 * The keys define `GameKind` and the values `Skill`, so a game added here widens both types. Games
 * may share a skill: `say` and `blow` both count towards speech.
 */
export const GAME_SKILLS = {
  hide: 'look',
  deliver: 'hand',
  wipe: 'cause',
  shake: 'rhythm',
  echo: 'turns',
  gift: 'sense',
  route: 'choice',
  loud: 'loudness',
  note: 'pitch',
  count: 'counting',
  sort: 'colors',
  tower: 'size',
  care: 'pretend',
  comfort: 'feelings',
  body: 'body',
  who: 'listen',
  say: 'speech',
  blow: 'speech',
  puzzle: 'whole',
  pair: 'match',
  trace: 'line',
} as const
export type GameKind = keyof typeof GAME_SKILLS
type Skill = (typeof GAME_SKILLS)[GameKind]

/**
 * Looks at own keys only; with `in`, a kind called `toString` would pass as a game.
 */
const isGameKind = (kind: string): kind is GameKind => Object.hasOwn(GAME_SKILLS, kind)

export const PUZZLE_PIECES: Record<GameBand, number> = { 2: 2, 3: 3, 4: 4 }
export const TOWER_HEIGHTS: Record<GameBand, number> = { 2: 3, 3: 3, 4: 4 }
/**
 * Each `max` has to stay at 2 or more, the lower bound that `countTarget` clamps to.
 */
export const COUNT_LIMITS: Record<GameBand, { max: number; extra: number }> = {
  2: { max: 3, extra: 0 },
  3: { max: 3, extra: 0 },
  4: { max: 5, extra: 1 },
}
/** `tune` is the number of notes to repeat. */
export const NOTE_ROUNDS: Record<GameBand, { rounds: number; tune: number }> = {
  2: { rounds: 2, tune: 1 },
  3: { rounds: 2, tune: 1 },
  4: { rounds: 1, tune: 3 },
}
type CareStep = 'porridge' | 'sponge' | 'blanket'
export const CARE_STEPS: Record<GameBand, readonly CareStep[]> = {
  2: ['porridge', 'blanket'],
  3: ['porridge', 'sponge', 'blanket'],
  4: ['porridge', 'sponge', 'blanket'],
}
export type TraceShape = 'line' | 'arc' | 'wave' | 'zigzag'
export const TRACE_SHAPES: Record<GameBand, readonly TraceShape[]> = {
  2: ['line', 'arc'],
  3: ['arc', 'line'],
  4: ['wave', 'zigzag'],
}

export const GAME_OBJECTS = [
  'berry',
  'ball',
  'drum',
  'rattle',
  'bell',
  'xylophone',
  'blocks',
  'car',
  'doll',
  'cups',
  'board-book',
  'crayons',
  'porridge',
  'sponge',
  'blanket',
] as const
export const SOUND_TOYS = ['drum', 'rattle', 'bell', 'xylophone'] as const

/**
 * Without a count the band's maximum is used. In band 4 a count of 9 becomes 5, and 1 becomes 2.
 */
export function countTarget(band: GameBand, count?: number): number {
  const { max } = COUNT_LIMITS[band]
  return clamp(count ?? max, 2, max)
}

/**
 * Below the oldest band the round has no effect. In band 4, round 1 gives `both` and round 2 gives
 * `shape`.
 */
export function sortCriterion(band: number, round: number): 'color' | 'shape' | 'both' {
  if (!isOldestBand(band)) return 'color'
  return round % 2 === 1 ? 'both' : 'shape'
}

/** What the games of a story practise, most often first; a scene without a game is a search. */
export function topSkills(kinds: readonly (string | undefined)[], limit?: number): Skill[] {
  const counts = new Map<Skill, number>()
  for (const kind of kinds) {
    const known = kind ?? 'hide'
    // Unknown kinds are skipped, so they add no undefined skill to the counts.
    if (!isGameKind(known)) continue
    const skill = GAME_SKILLS[known]
    counts.set(skill, (counts.get(skill) ?? 0) + 1)
  }
  // The sort is stable and the map keeps insertion order, so skills with equal counts stay in the
  // order they first appeared.
  const skills = [...counts.keys()].sort((one, other) => (counts.get(other) ?? 0) - (counts.get(one) ?? 0))
  // Without a limit, `slice` runs to the end and returns every skill found.
  return skills.slice(0, limit)
}
