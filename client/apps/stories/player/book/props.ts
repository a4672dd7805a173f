import type { ComponentChildren } from 'preact'
import type {
  AudioTrack,
  Casting,
  Story,
  StoryMark,
  StoryVersion,
} from '../../../../../shared/stories/records'
import type { ReachedPage } from '../../content/history'
import type { ReadingProgress } from '../../content/reports'
import type { NamedVoice } from '../../voices/voices'

/** What comes after a story: the card at its end. */
export type UpNext = {
  /** A line above the title. */
  label?: string
  title: string
  /** The seed of the cover's placeholder. */
  cover?: string
  art?: string
  anim?: boolean
  meta?: string
  /** This would be story `k` of the evening's `n`. */
  count?: { k: number; n: number } | null
  onOpen: () => void
  /** What the end of the countdown does, when it is something else. */
  onAutoOpen?: () => void
}

export type MarkPatch = { score?: 1 | 2 | 3; tags?: string[]; note?: string; fav?: boolean }

export type ReaderCasting = {
  /** The speaking heroes that may get a voice of their own. */
  roles: NamedVoice[]
  family: NamedVoice[]
  casting: Casting
  onCast: (casting: Casting) => void
  onRecord: (slot: string) => void
}

export type OfflineCopy = { state: 'busy' | 'done' | 'none'; onSave: () => void; onForget: () => void }

export type ShareControls = {
  dark: boolean
  onToggleTheme: () => void
  hd?: boolean
  onToggleHd?: () => void
  langs?: string[]
  onLang?: (lang: string) => void
}

/** The narration, as its host plays it. */
export type Narration = {
  /** The narration has the time of each segment. */
  marks?: boolean
  /** The segment the voice is in; -1 before the first. */
  line?: number
  /** How far the voice is through that segment, from 0 to 1. */
  part?: number
  /** The same at this very moment, to be asked on every display frame. */
  partNow?: () => number
  /** How long the segment lasts in real time, at the present speed. */
  lineMs?: number
  /** The start of each word of the segment, in fractions of it. */
  lineTimes?: number[] | null
  playing?: boolean
  /** Only one segment is being said. */
  partial?: boolean
  ended?: boolean
  /** It ended while nobody looked: whoever comes now may not want to hear another story. */
  isLateEnd?: boolean
  ready?: boolean
  status?: AudioTrack['status'] | null
  speed?: number
  /** When the white noise after the story ends, in ms since the epoch. */
  noise?: number | null
}

/** What the reader asks of the voice. */
export type VoiceControls = {
  onToggle: () => void
  /** Plays from a segment (-1: from the very beginning), or only that segment. */
  onFrom: (line: number, partial: boolean, part: number) => void
  /** Goes on from a single segment into normal reading. */
  onRun?: () => void
  onSpeed?: (speed: number) => void
  onHush?: () => void
  /** Has the voice made that could not be made, or not be ordered. */
  onRetry?: () => void
  /** Turns the night light on, with the voice. */
  onLight?: () => void
}

/** Who reads, and who else could. */
export type ReaderChoice = {
  voices: [key: string, label: string][]
  pick?: string
  onChoose?: (key: string) => void
  own?: ReaderCasting
}

/** The pictures, and the offer to hold them still on a slow network. */
export type BookPictures = {
  /** Pictures, clips and sounds kept on the device, by asset key; when given, pictures come only from here. */
  local?: Record<string, string> | null
  preferHd?: boolean
  slowBanner?: 'prompt' | 'switched'
  onSlowSwitch?: () => void
  onSlowDismiss?: () => void
  onSlowVideo?: () => void
}

/** What comes after this story. */
export type Continuation = {
  after?: UpNext | null
  /** Going on by itself is switched on here. */
  autoNext?: boolean
  /** The evening's limit was reached after this many stories. */
  enough?: number | null
  evening?: { value: string; set: (value: string) => void }
  onPart?: (id: string) => void
  onAutoPart?: (id: string) => void
  onWorld?: () => void
  /** The way to the story's world, under the words of the cover. */
  worldRow?: ComponentChildren
  onWait?: (on: boolean) => Promise<unknown>
  /** Orders what happens next. */
  onNext?: () => void
}

export type LanguageChoice = {
  bookLangs?: StoryVersion[]
  onBookLang?: (version: StoryVersion) => void
}

/** What a family can do with the story itself. */
export type StoryDeeds = {
  mark?: StoryMark
  onMark?: (patch: MarkPatch) => Promise<unknown>
  onShare?: () => void
  onDelete?: () => void
  onColor?: () => void
  save?: OfflineCopy
}

/** How the book opens, and what surrounds it. */
export type BookFrame = {
  /** Opens the first page at once, without the cover and whatever was read before. */
  autoStart?: boolean
  /** Shows the page of this segment. */
  at?: number
  /** A story that is only looked at: it opens on its cover, and nothing tells later how far it was read. */
  forgetsPlace?: boolean
  initialKid?: boolean
  startLayout?: 'stack' | 'split' | 'row-icon'
  noMenu?: boolean
  noBack?: boolean
  onClose?: () => void
  /** The idle screen is dimmed. */
  dim?: boolean
  onWake?: () => void
  /** Something else fills the screen: the words needn't follow the voice. */
  isCovered?: boolean
  /** An error to show under the text. */
  note?: string | null
  shareControls?: ShareControls
  publicCta?: ComponentChildren
}

/** What the host hears of the reading. */
export type ReadingNews = {
  onPage?: (reached: ReachedPage) => void
  onProgress?: (progress: ReadingProgress) => void
  /** The end screen was shown, or left. */
  onFin?: (atEnd: boolean) => void
  /** The end screen was reached, once a mount. */
  onEnd?: () => void
  onKid: (on: boolean) => void
}

export type BookProps = { s: Story } & Narration &
  VoiceControls &
  ReaderChoice &
  BookPictures &
  Continuation &
  LanguageChoice &
  StoryDeeds &
  BookFrame &
  ReadingNews
