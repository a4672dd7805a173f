/** What parents are asked about the app, and what they answer. */

export const POLL_LIKES = ['child', 'voices', 'art', 'sleep', 'library', 'familyVoice'] as const
export const POLL_PROBLEMS = ['price', 'age', 'boring', 'voice', 'lang', 'hard', 'bugs', 'forget'] as const
export const POLL_MISSING = [
  'older',
  'younger',
  'lullabies',
  'english',
  'easyEnglish',
  'bilingual',
  'reading',
  'tasks',
  'else',
] as const
export const POLL_USES = ['sleep', 'road', 'language', 'talk', 'together'] as const
export const ENGLISH_LEVELS = ['native', 'second', 'starting', 'none'] as const

/** Whether the parent is asked first what they like, or what went wrong. */
export type PollKind = 'like' | 'risk'
/** What led to the question: a return after a while, little use, a loved story, much use, or the parent's own wish. */
export type PollReason = 'back' | 'early' | 'love' | 'many' | 'settings'

export type PollLike = (typeof POLL_LIKES)[number]
export type PollProblem = (typeof POLL_PROBLEMS)[number]
export type PollMissing = (typeof POLL_MISSING)[number]
export type PollUse = (typeof POLL_USES)[number]
export type EnglishLevel = (typeof ENGLISH_LEVELS)[number]

export type PollAnswer = {
  id: string
  kind: PollKind
  why: PollReason
  /** Several answers stand in the order in which they were picked. */
  first: (PollLike | PollProblem)[]
  missing: PollMissing[]
  job: PollUse
  /** Only when something was said about English. */
  english: EnglishLevel | null
  /** What else is missing. */
  other: string
  note: string
  version: string
  platform: 'app' | 'web'
}

export const POLL_OTHER_MAX = 500
export const POLL_NOTE_MAX = 1_000
