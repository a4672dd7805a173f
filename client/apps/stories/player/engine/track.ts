import type { AudioTrack } from '../../../../../shared/stories/records'

export type PlaybackState = {
  playing: boolean
  /** Seconds. */
  at: number
  /** Seconds; 0 until it is known. */
  len: number
  ended: boolean
  /** A start is under way, or the file is still loading. */
  wait: boolean
  /** When the white noise after the story ends, in ms since the epoch. */
  noise: number | null
}

export const IDLE: PlaybackState = { playing: false, at: 0, len: 0, ended: false, wait: false, noise: null }

export type TrackOptions = {
  audioId: string
  title: string
  version?: AudioTrack['v']
  /** An interactive story: always at speed 1, no fade, no noise after it. */
  isPlay?: boolean
  introMs?: number
  onState: (state: PlaybackState) => void
  onError: (error: unknown) => void
  /** Asked whenever a narration starts: another story will follow by itself, so no noise is wanted. */
  isNextPlanned?: () => boolean
}

export type TrackHandle = {
  /** After the end, it plays again from the start. */
  play: () => void
  pause: () => void
  /** Plays from a position, in seconds. */
  from: (at: number) => void
  seek: (at: number) => void
  rate: (speed: number) => void
  /** Stops the white noise after the story. */
  hush: () => void
  close: () => void
  /** The position at this very moment, cheap enough to ask on every frame. */
  now: () => number
}
