/**
 * The phone's player reads on when the system takes the page away. What it reads is noted, so that the next page
 * finds the story again: a voice must never be without a button.
 */

import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { storyPlayer } from '../../../core/platform/native/storyPlayer'
import { isRecord } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'
import { audioKey } from '../media/narrationFiles'
import type { PlayerStore } from './state'

/** The key is the player's own name for the narration. */
type Reading = { story: string; key: string }

const reading = savedStore<Reading | undefined>(
  'stories.reading',
  (stored) =>
    isRecord(stored) && typeof stored.story === 'string' && typeof stored.key === 'string'
      ? { story: stored.story, key: stored.key }
      : undefined,
  undefined,
)

/** Notes which narration of the open story is being read; answers how to stop. */
export function noteReading(story: string, state: PlayerStore): () => void {
  if (!isNative()) return () => {}
  return state.on(() => {
    const { playback, track } = state.get()
    if (!playback?.playing || !track) return
    const key = audioKey(track.id, track.v)
    if (reading.get()?.key !== key) reading.set({ story, key })
  })
}

/** The story that an earlier page has left to the phone's player, while it can be heard. */
export async function findStoryReadOn(): Promise<string | undefined> {
  const { key, playing, ended, noise } = await storyPlayer().state()
  const known = reading.get()
  const isHeard = playing || Boolean(noise)
  if (known?.key === key) {
    if (isHeard) return known.story
    // It rests in the midst of the story, which goes on from there when it is opened.
    if (!ended) return undefined
  }
  reading.remove()
  if (isHeard) silence()
  return undefined
}

/** The narration in which the phone's player is still reading this story, or resting. */
export function trackReadOn({ audio = [] }: Story): AudioTrack | undefined {
  const key = reading.get()?.key
  return audio.find((track) => track.status === 'ready' && audioKey(track.id, track.v) === key)
}

/** Ends what the phone's player reads of any other story. */
export function silenceOthers(story?: string) {
  const known = reading.get()
  if (!known || known.story === story) return
  reading.remove()
  silence()
}

function silence() {
  void quietly(() => storyPlayer().hush())
  void quietly(() => storyPlayer().stop())
}
