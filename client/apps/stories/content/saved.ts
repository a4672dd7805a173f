/** The stories kept on this device for evenings without a network. */

import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { parseJson, recordOf, stringsOf } from '../../../core/platform/outside'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { createNotifier, useStore } from '../../../core/platform/store'
import { storyOf } from './answers'
import { readyAudio } from './tales'

type SavedStory = {
  /** The id of the kept narration. */
  audio: string
  /** The name of its file on the device. */
  key: string
  story: Story
}

const LIST_KEY = 'stories.saved'
const entryKey = (id: string) => `${LIST_KEY}.${id}`

const changes = createNotifier()
export const announceSaved = () => changes.notify()

/** Newest first. */
export const savedIds = (): string[] => stringsOf(parseJson(safeGet(LIST_KEY)))

export function savedEntry(id: string): SavedStory | null {
  const { audio, key, story } = recordOf(parseJson(safeGet(entryKey(id))))
  const whole = storyOf(story)
  if (typeof audio !== 'string' || !whole) return null
  return { audio, key: typeof key === 'string' ? key : audio, story: whole }
}

export function useSavedStories(): Story[] {
  useStore(changes)
  return savedIds().flatMap((id) => savedEntry(id)?.story ?? [])
}

/** The id of the narration that is kept for a story. */
export function useSavedAudio(id: string): string | null {
  useStore(changes)
  return savedEntry(id)?.audio ?? null
}

/** The kept narration while the story still has it, else one that is ready. */
export function savedOrReadyAudio(story: Pick<Story, 'id' | 'audio'>): AudioTrack | null {
  const saved = savedEntry(story.id)?.audio
  const kept = story.audio?.find((track) => track.id === saved && track.status === 'ready')
  return kept ?? readyAudio(story)
}

const others = (id: string) => savedIds().filter((other) => other !== id)

/** Answers whether the story is kept and listed; otherwise everything is as before. */
export function writeSavedEntry(id: string, entry: SavedStory): boolean {
  const before = savedIds()
  // An id without its entry is passed over, so the app may end between the two.
  if (!safeSet(LIST_KEY, JSON.stringify([id, ...others(id)]))) return false
  if (safeSet(entryKey(id), JSON.stringify(entry))) return true
  safeSet(LIST_KEY, JSON.stringify(before))
  return false
}

export function removeSavedEntry(id: string) {
  safeRemove(entryKey(id))
  safeSet(LIST_KEY, JSON.stringify(others(id)))
}
