import type { LibraryStory, Story } from '../../../../../shared/stories/records'
import type { ReadingProgress } from '../../content/reports'
import type { ShareControls } from '../book/props'
import type { Tone } from './game'
import type { FullBox } from './geometry'
import type { PictureSource } from './pictures'

export type PlayProps = PictureSource & {
  s: Story
  /** The narration is playing. */
  playing: boolean
  /** The line that is being said; -1 before the first. */
  line: number
  /** How much of it was said, 0 to 1. */
  part: number
  /** A narration that knows its lines is there. */
  ready: boolean
  /** How many lines it has; all of the story's, when absent. */
  lines?: number
  /** Says exactly this line. */
  onLine: (line: number) => void
  onStop?: () => void
  onEnd: () => void
  /** Absent where the story is the whole page: nobody is locked in there. */
  onClose?: () => void
  onOpen: (storyId: string) => void
  /** What to play next. */
  more: LibraryStory[]
  onProgress?: (progress: ReadingProgress) => void
  /** Shows the scene that begins with line `at`; a new `n` repeats the wish. */
  jump?: { n: number; at: number }
  /** On a shared page, in place of the lock. */
  shareControls?: ShareControls
}

export type InstrumentProps = {
  label: string
  box: FullBox
  tone: Tone
  /** The game still waits for it. */
  isWanted: boolean
  /** It is about to sound. */
  onSound: () => void
}
