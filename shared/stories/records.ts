/** The records that the app and the story service exchange. */

/** A place in a picture, in fractions of it; the height is the width when absent. */
export type Box = [x: number, y: number, width: number, height?: number]
export type Point = [x: number, y: number]

/** What a cover can be made of; `cover` is the seed of the placeholder. */
export type Pictures = {
  art?: string
  cover?: string
  anim?: boolean
  animHd?: boolean
  imgHd?: boolean
  imgWide?: boolean
  animWide?: boolean
}

export type SeriesPart = { id: string; title: string; minutes: number }

export type WorldRef = {
  id: string
  title: string
  /** Art ids. */
  faces: string[]
  /** When the newest story of the world came, as ISO time. */
  fresh?: string
  waiting?: boolean
  versions: { id: string; title: string }[]
}

/** A place that answers a finger with a sound. */
export type Tap = {
  id: string
  box: Box
  shape?: 'oval' | Point[]
  line?: number
  main?: boolean
}

/** A place that answers with a short film, there and, with `back`, back again. */
export type FilmSpot = {
  film: string
  frames?: number
  back?: string
  hit?: { box: Box; oval?: boolean }
  sfx?: string
  box: Box
  shape?: 'oval' | Point[]
  line?: number
  main?: boolean
}

export type Spot = Tap | FilmSpot

export type SceneLayout = {
  prop?: Box
  hero?: Box
  clouds?: Point[][]
  path?: Point[]
  parts?: Record<string, Box>
}

export type Scene = {
  /** The first segment that belongs to it. */
  at: number
  art?: string
  imgHd?: boolean
  anim?: boolean
  animHd?: boolean
  once?: boolean
  spots?: Spot[]
  taps?: Tap[]
  game?: string
  replies?: number[]
  targets?: number[]
  parts?: string[]
  objects?: string[]
  want?: number
  count?: number
  layout?: SceneLayout
}

/** Who reads: one narrator, or a voice for each role. */
export type Casting = {
  mode: 'narrator' | 'roles'
  /** A preset voice or the id of a family hero. */
  reader: string
  parts: Record<string, string>
}

export type AudioTrack = Casting & {
  id: string
  status: 'queued' | 'ready' | 'failed'
  /** When each segment starts, in ms. */
  marks?: number[]
  /** For each segment, when each word starts, in ms from the segment's start. */
  words?: number[][]
  ms?: number
  introMs?: number
  v?: string | number
}

export type Segment = { text: string; speaker?: string; soundOnly?: boolean }
export type StorySound = { at: number; id: string; vol?: number; name?: string }
export type WordSound = { at: number; word: string; id: string; vol?: number }
/** A language that has stories, and how many. */
export type StoryLanguage = { lang: string; stories: number; play?: number }
export type StoryVersion = { id: string; lang: string; title: string }

export type Story = Pictures & {
  id: string
  title: string
  summary?: string
  minutes: number
  age: number
  lang: string
  langs?: StoryVersion[]
  /** `play` for an interactive story, else a book. */
  format?: string
  mine?: boolean
  /** The pictures are still being made. */
  drawing?: boolean
  cast?: { id: string; kind: 'hero' | 'place'; name: string }[]
  faces?: { portrait: string; name: string }[]
  segments: Segment[]
  scenes?: Scene[]
  sounds?: StorySound[]
  words?: WordSound[]
  audio?: AudioTrack[]
  series?: { title: string; part: number; parts: SeriesPart[] }
  world?: WorldRef
}

export type OwnStory = Story & { mine: true; createdAt: string; prevId?: string; planned?: number }

export type LibraryStory = Pictures & {
  id: string
  title: string
  /** Of the title, where it isn't the page's. */
  lang?: string
  summary?: string
  minutes: number
  age: number
  ofDay?: boolean
  why?: { from: number; to: number; topics: string[] }
  series?: { title?: string; parts: SeriesPart[] }
  world?: WorldRef
  topics?: string[]
  cases?: string[]
  culture?: string
  hero?: 'girl' | 'boy' | 'animal' | 'all'
  rating?: number
  mine?: boolean
}

/** The library of the day. */
export type StoryLibrary = {
  stories: LibraryStory[]
  play?: LibraryStory[]
  ofDay?: string
  aliases?: Record<string, string>
  cdns?: string[]
  cdn?: string
  personal?: boolean
  like?: { ids: string[]; title: string }
  /** The language whose library this is. */
  lang?: string
  /** English stands in, since the wanted language has no stories yet. */
  fallback?: boolean
}

/** What a shelf needs to know of a story, a part of a series or a version in a world. */
export type StorySummary = Pictures & { id: string; title: string; lang?: string; minutes: number }

export type CastMember = {
  id: string
  kind: 'hero' | 'place'
  name: string
  role?: string | null
  traits?: string | null
  look?: string | null
  born?: string | null
  likes?: string[]
  voice?: string | null
  /** The version of the picture. */
  portrait?: string
  sample?: boolean
  asked?: boolean
  world?: string
  tale?: string
}

/** What a new or changed member of the cast is written as; null empties a field. */
export type CastFields = {
  kind?: 'hero' | 'place'
  name?: string
  role?: string | null
  traits?: string | null
  look?: string | null
  born?: string | null
  voice?: string | null
  likes?: string[] | null
}

export type TaleHero = { id: string; name: string; role?: string; portrait?: string }

export type StoryWorld = {
  id: string
  title: string
  about?: string
  cover?: string
  /** The version to open. */
  open: string
  waiting?: boolean
  versions: {
    id: string
    band: 0 | 1 | 2
    art?: string
    title: string
    minutes: number
    series?: { parts: { id: string; title: string }[] }
  }[]
  cast: {
    id: string
    kind: 'hero' | 'place'
    name: string
    traits?: string
    voice?: string
    portrait?: string
    /** The id of the family's own copy. */
    mine?: string
  }[]
  play?: { id: string; title: string; art?: string }[]
}

export type StoryStyle = {
  key: string
  name: string
  isDefault?: boolean
  previewFile?: string
  category?: 'book' | 'toon' | 'craft' | 'night'
  badge?: 'new' | 'seasonal'
}
export type StyleList = { defaultStyle: string; styles: StoryStyle[] }

export type StoryMark = { storyId: string; score?: 1 | 2 | 3; fav: boolean }
export type MarkFields = Partial<Omit<StoryMark, 'storyId'>> & {
  tags?: string[]
  note?: string
  opened?: true
  ended?: true
}

/** The wish for a story of one's own. */
export type OrderRequest = {
  age: number
  minutes: number
  theme: string | null
  /** Cast ids, at most six. */
  heroes: string[]
  place: string | null
  wish: string | null
  /** The story that is continued. */
  prev: string | null
  world: string | null
  mode: 'roles'
  reader: string
  style: string | null
}

/** Who was asked to lend their voice, and to whom. */
export type VoiceAskRecord = { name: string; kids: string[]; done: boolean }
export type VoiceSample = { data: string; consent: true } & ({ text: string } | { lang: string })

export type Drawing = {
  id: string
  page: string
  title: string
  fills: Record<string, string>
  colors?: string[]
  preview?: string
  layer?: string
  source?: string
}

/** The picture that a colouring page is drawn from. */
export type ColoringSubject = { art: string } | { cast: string }
export type ColoringLevel = 'little' | 'big'
export type PageShape = 'portrait' | 'landscape' | 'square'
export type ColoringPage = { page: string; colors?: string[] }

/** Keys are `art:<id>` or `cast:<id>`. */
export type ColoringPages = Record<string, { little?: string; big?: string }>

export type ShareVideoJob = {
  jobId: string
  storyId: string
  storyTitle?: string
  mode: 'teaser' | 'full'
  status: 'queued' | 'rendering' | 'ready' | 'error'
  progress: number
  etaSec?: number
  queuePos?: number
  durationSec?: number
  url?: string
  notified?: boolean
}
