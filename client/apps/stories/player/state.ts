import type { AudioTrack, Casting, Story } from '../../../../shared/stories/records'
import type { Store } from '../../../core/platform/store'
import type { Span } from './engine/timing'
import type { PlaybackState } from './engine/track'

/** What the player knows of the open story and its voice. */
export type PlayerState = {
  story?: Story
  /** The story no longer exists. */
  isMissing: boolean
  /** What went wrong, for the person to read. */
  note?: string
  casting: Casting
  /** The narration that is chosen; it may still be in the making. */
  track?: AudioTrack
  /** The chosen voice is being ordered; until the service answers, `track` is the one before. */
  isOrdering?: boolean
  playback?: PlaybackState
  /** When the story ended, in ms since the epoch, if the page slept and heard of it only later. */
  endedUnheardAt?: number
  /** Where the voice was when this state was made. */
  span: Span
  /** A single line is being said. */
  isPartial: boolean
  speed: number
}

export type PlayerStore = Store<PlayerState>

export const isBookStory = (story: Pick<Story, 'format'>) => story.format !== 'play'

export const NOWHERE: Span = { line: 0, part: 0, ms: 0 }

export const change = (state: PlayerStore, patch: Partial<PlayerState>) =>
  state.set({ ...state.get(), ...patch })

/** The start of each line, once the narration can be played. */
export function marksOf(track: AudioTrack | undefined): number[] | undefined {
  return track?.status === 'ready' && track.marks?.length ? track.marks : undefined
}

/** The chosen voice couldn't be made, or not even be ordered. */
export const lacksVoice = ({ track, note }: PlayerState) =>
  track ? track.status === 'failed' : note !== undefined

/** The length in seconds; the narration's own while the player doesn't know it yet. */
export const lengthOf = ({ playback, track }: PlayerState): number => playback?.len || (track?.ms ?? 0) / 1000
