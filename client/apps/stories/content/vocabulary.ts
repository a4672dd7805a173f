/** The words in which parents choose stories; the service knows the same keys. */

import type { CastMember } from '../../../../shared/stories/records'
import { clamp } from '../../../core/platform/numbers'

export const STORY_TOPICS = [
  'animals',
  'wheels',
  'princess',
  'space',
  'dino',
  'adventure',
  'magic',
  'funny',
  'nature',
  'sport',
  'science',
  'jobs',
  'world',
] as const
export type StoryTopic = (typeof STORY_TOPICS)[number]

/** Everyday worries that a story can help with. */
export const STORY_CASES = [
  'dark',
  'kindergarten',
  'sibling',
  'doctor',
  'bedtime',
  'away',
  'moving',
  'friend',
  'school',
  'fail',
  'wash',
  'storm',
  'tidy',
  'share',
  'anger',
  'sorry',
  'honesty',
  'patience',
  'manners',
] as const
export type StoryCase = (typeof STORY_CASES)[number]

/** 0 up to three years, 1 up to five, 2 above. */
type AgeBand = 0 | 1 | 2

const ALL_AGES: readonly AgeBand[] = [0, 1, 2]
const YOUNGER: readonly AgeBand[] = [0, 1]
const OLDER: readonly AgeBand[] = [1, 2]

export const TOPIC_AGE_BANDS: Record<StoryTopic, readonly AgeBand[]> = {
  animals: ALL_AGES,
  wheels: YOUNGER,
  princess: ALL_AGES,
  space: ALL_AGES,
  dino: ALL_AGES,
  adventure: ALL_AGES,
  magic: ALL_AGES,
  funny: ALL_AGES,
  nature: ALL_AGES,
  sport: OLDER,
  science: OLDER,
  jobs: OLDER,
  world: OLDER,
}

export const CASE_AGE_BANDS: Record<StoryCase, readonly AgeBand[]> = {
  dark: ALL_AGES,
  kindergarten: YOUNGER,
  sibling: ALL_AGES,
  doctor: ALL_AGES,
  bedtime: YOUNGER,
  away: ALL_AGES,
  moving: OLDER,
  friend: ALL_AGES,
  school: [2],
  fail: OLDER,
  wash: YOUNGER,
  storm: YOUNGER,
  tidy: YOUNGER,
  share: YOUNGER,
  anger: ALL_AGES,
  sorry: OLDER,
  honesty: OLDER,
  patience: YOUNGER,
  manners: YOUNGER,
}

export function ageBand(years: number): AgeBand {
  if (years <= 3) return 0
  return years <= 5 ? 1 : 2
}

export const HERO_ROLES = [
  'girl',
  'boy',
  'mom',
  'dad',
  'grandma',
  'grandpa',
  'sister',
  'brother',
  'pet',
  'toy',
  'other',
] as const
export type HeroRole = (typeof HERO_ROLES)[number]
export type KidRole = 'girl' | 'boy'
type Role = string | null | undefined

/** The roles that are the family's children, with a birth date. */
export const isKidRole = (role: Role): role is KidRole => role === 'girl' || role === 'boy'

/** The roles whose own voice can be recorded or asked for. */
export const ASKABLE = ['mom', 'dad', 'grandma', 'grandpa', 'other'] as const
export const askable = ({ kind, role }: Pick<CastMember, 'kind' | 'role'>): boolean =>
  kind === 'hero' && ASKABLE.some((one) => one === role)

/** In minutes. */
export const STORY_LENGTHS = [3, 5, 10] as const

const CHARACTERS_PER_SCENE = 600

/** How many pictures a story gets. */
export function plannedScenes(textLength: number, minutes?: number): number {
  if (minutes === undefined) {
    return clamp(Math.round(textLength / CHARACTERS_PER_SCENE), 1, 4)
  }
  if (minutes <= 3) return 2
  return minutes <= 5 ? 3 : 4
}

/** The drawing styles offered while the service's own list is out of reach. */
export const ART_STYLES = [
  'watercolor',
  'film3d',
  'painterly3d',
  'clay',
  'felt',
  'anime',
  'flat2d',
  'comic',
  'kawaii',
  'indie_toon',
  'pop_comic',
  'pencil',
  'papercut',
  'etching',
  'retro_book',
  'glow_night',
  'glow_fantasy',
  'pixel',
  'epic_toon',
  'ukiyoe',
  'impressionism',
] as const
export type ArtStyle = (typeof ART_STYLES)[number]

/** Whom a story is about; `all` is a kind of its own. */
export const HERO_FILTERS = ['girl', 'boy', 'animal', 'all'] as const
export type HeroFilter = (typeof HERO_FILTERS)[number]

/** How much detail a colouring page has. */
export const coloringLevel = (years: number): 'little' | 'big' => (years <= 4 ? 'little' : 'big')
