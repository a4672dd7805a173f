import type { AudioTrack, Story } from '../../../../../shared/stories/records'
import type { UpNext } from '../book/props'

export type StoryNightLightProps = {
  story: Story
  /** The start of each line, in ms. */
  marks?: number[]
  /** For each line, the start of each word, in ms from the line's start. */
  words?: number[][]
  playing: boolean
  /** The narration can be played. */
  ready: boolean
  status?: AudioTrack['status'] | null
  note?: string | null
  ended: boolean
  /** When the story ended, in ms since the epoch, if nobody heard of it then. */
  endedUnheardAt?: number
  /** Seconds. */
  at: number
  /** Seconds; 0 until it is known. */
  len: number
  speed: number
  /** When the white noise after the story ends, in ms since the epoch. */
  noise?: number | null
  after?: UpNext | null
  /** The next story opens by itself; absent, the parent's switch decides. */
  autoNext?: boolean
  onToggle: () => void
  onSeek: (at: number) => void
  onRestart: () => void
  onRetry?: () => void
  onHush: () => void
  onClose: () => void
}
