import type { CastMember, LibraryStory, StoryLibrary, StoryMark } from '../../../../shared/stories/records'
import type { MarkPatch } from './book/props'

export type PlayerSource =
  'home' | 'daily' | 'own' | 'welcome' | 'bookshelf' | 'toys' | 'library' | 'world' | 'after' | 'other'

/** What goes on in the next story. */
export type CarryOver = { autoPlay?: boolean; kid?: boolean; light?: boolean }

export type ShareMode = 'teaser' | 'full'
export type InitialShare = { tab: 'link' | 'video'; mode?: ShareMode }

export type PlayerProps = {
  id: string
  /** Play as soon as the narration is ready. */
  initialAutoPlay?: boolean
  initialKid?: boolean
  initialLight?: boolean
  /** Where the story was opened from. */
  source?: PlayerSource
  /** The library's story of the day. */
  ofDayId?: string
  people: CastMember[]
  mark?: StoryMark
  onMark: (storyId: string, patch: MarkPatch) => Promise<unknown>
  onClose: () => void
  /** The family's own stories and cast have changed. */
  onChanged: () => unknown
  /** Order a sequel; the hint names a tale that isn't the family's own. */
  onContinue: (storyId: string, sequel?: { title: string; n: number }) => void
  onEnd?: (storyId: string, how: { kid: boolean; familyVoice: boolean }) => void
  onOpen?: (storyId: string, title?: string, carry?: CarryOver) => void
  onWorld?: (worldId: string) => void
  /** The library's interactive stories. */
  more?: LibraryStory[]
  /** The library's stories. */
  tales?: LibraryStory[]
  aliases?: StoryLibrary['aliases']
  age?: number
  ages?: number[]
  onDrawn?: () => void
  initialShare?: InitialShare
  onJumpToShare?: (storyId: string, mode: ShareMode) => void
  onShareSheetChange?: (isOpen: boolean) => void
}
