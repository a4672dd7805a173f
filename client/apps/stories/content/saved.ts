/** The stories kept on this device for evenings without a network. */

import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { createStore, useStore } from '../../../core/platform/store'
import { parseJson } from './stored'
import { readyAudio } from './tales'

export type SavedStory = {
  /** The id of the kept narration. */
  audio: string
  /** The name of its file on the device. */
  key: string
  story: Story
}

const LIST_KEY = 'stories.saved'
const UNPINNED_KEY = 'stories.unpinned'
const LONGEST_UNPINNED = 200
const entryKey = (id: string) => `${LIST_KEY}.${id}`

const changes = createStore(0)
export const announceSaved = () => changes.set(changes.get() + 1)

function readIds(key: string): string[] {
  const list = parseJson(safeGet(key))
  return Array.isArray(list) ? list.filter((id) => typeof id === 'string') : []
}

const without = (ids: readonly string[], id: string) => ids.filter((other) => other !== id)

/** Newest first. */
export const savedIds = () => readIds(LIST_KEY)

export function savedEntry(id: string): SavedStory | null {
  const entry = parseJson(safeGet(entryKey(id)))
  if (typeof entry !== 'object' || entry === null) return null
  const { audio, key, story }: Partial<SavedStory> = entry
  return typeof audio === 'string' && story ? { audio, key: key ?? audio, story } : null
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

/** Answers whether the story is kept and listed; otherwise everything is as before. */
export function writeSavedEntry(id: string, entry: SavedStory): boolean {
  const before = savedIds()
  // An id without its entry is passed over, so the app may end between the two.
  if (!safeSet(LIST_KEY, JSON.stringify([id, ...without(before, id)]))) return false
  if (safeSet(entryKey(id), JSON.stringify(entry))) return true
  safeSet(LIST_KEY, JSON.stringify(before))
  return false
}

export function removeSavedEntry(id: string) {
  safeRemove(entryKey(id))
  safeSet(LIST_KEY, JSON.stringify(without(savedIds(), id)))
}

// ---- Savings under way ----

const SAVING_KEY = 'stories.saving'

/** By story, the narration that is being kept. What the end of the app breaks off still stands here. */
export function savingsUnderWay(): Record<string, string> {
  const stored = parseJson(safeGet(SAVING_KEY))
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {}
  return Object.fromEntries(Object.entries(stored).filter(([, audio]) => typeof audio === 'string'))
}

export const noteSaving = (id: string, audio: string): boolean =>
  safeSet(SAVING_KEY, JSON.stringify({ ...savingsUnderWay(), [id]: audio }))

export function forgetSaving(id: string) {
  const { [id]: _, ...others } = savingsUnderWay()
  if (Object.keys(others).length > 0) safeSet(SAVING_KEY, JSON.stringify(others))
  else safeRemove(SAVING_KEY)
}

// ---- Own stories that a parent took off the device ----

export const isUnpinned = (id: string) => readIds(UNPINNED_KEY).includes(id)
export const markUnpinned = (id: string) =>
  safeSet(
    UNPINNED_KEY,
    JSON.stringify([id, ...without(readIds(UNPINNED_KEY), id)].slice(0, LONGEST_UNPINNED)),
  )
export function clearUnpinned(id?: string) {
  const rest = id === undefined ? [] : without(readIds(UNPINNED_KEY), id)
  if (rest.length > 0) safeSet(UNPINNED_KEY, JSON.stringify(rest))
  else safeRemove(UNPINNED_KEY)
}
