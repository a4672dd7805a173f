/** The stories kept on this device for evenings without a network. */

import { useMemo } from 'preact/hooks'
import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { parseJson, recordOf, stringsOf } from '../../../core/platform/outside'
import { hasRoom } from '../../../core/platform/room'
import { safeGet, safeKeys, safeRemove, safeSet } from '../../../core/platform/storage'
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
  const changed = useStore(changes)
  return useMemo(() => savedIds().flatMap((id) => savedEntry(id)?.story ?? []), [changed])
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

/** Left for what the app has to note, and for the library of the next evening. */
const ROOM_LEFT = 750_000

/** Whether one more story fits; one that nobody asked for must not take the last room. */
export const hasRoomToSave = (story: Story, isAsked: boolean) =>
  hasRoom(entryKey(story.id), JSON.stringify(story).length + (isAsked ? 0 : ROOM_LEFT))

/** Answers whether the story is kept and listed; otherwise everything is as before. */
export function writeSavedEntry(id: string, entry: SavedStory): boolean {
  const before = savedIds()
  // An id without its entry is passed over, so the app may end between the two.
  if (!safeSet(LIST_KEY, JSON.stringify([id, ...others(id)]))) return false
  if (safeSet(entryKey(id), JSON.stringify(entry))) return true
  safeSet(LIST_KEY, JSON.stringify(before))
  return false
}

export function removeSavedEntries() {
  for (const key of safeKeys(`${LIST_KEY}.`)) safeRemove(key)
  safeRemove(LIST_KEY)
}

export function removeSavedEntry(id: string) {
  safeRemove(entryKey(id))
  safeSet(LIST_KEY, JSON.stringify(others(id)))
}
