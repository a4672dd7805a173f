/** Saving whole stories on the device, and finding them again. */

import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { ApiError } from '../../../core/request/errors'
import { translate } from '../../../core/text/catalogue'
import { shouldUseHd } from '../art/hd'
import { audioKey, dropSavedAudio, saveAudioOffline } from '../player/engine/files'
import { isCalmView, isTextView } from '../player/preferences'
import { pinAssets, storyAssetKeys, unpinAssets } from './assets'
import { fetchStory } from './reads'
import { withRetry } from './retry'
import {
  announceSaved,
  clearUnpinned,
  isUnpinned,
  markUnpinned,
  removeSavedEntry,
  savedEntry,
  savedIds,
  savedOrReadyAudio,
  writeSavedEntry,
} from './saved'

export { fullyCachedStoryIds } from './artCache'
export { type AssetSample, type AssetUrls, spotKey, storyAssetKeys, useStoryAssets } from './assets'
export { type SavedStory, savedEntry, savedOrReadyAudio, useSavedAudio, useSavedStories } from './saved'
export * from './spots'

export const canSaveOffline = isNative

/** Keeps a story's voice, pictures and sounds: all of them, or nothing. */
export async function saveStoryOffline(story: Story, track: AudioTrack): Promise<void> {
  const before = savedEntry(story.id)
  const key = audioKey(track.id, track.v)
  const assets = currentAssetKeys(story)
  await saveAudioOffline(track.id, track.v)
  try {
    await pinAssets(story.id, assets)
    if (!writeSavedEntry(story.id, { audio: track.id, key, story })) throw storageFull()
  } catch (error) {
    // What stayed behind would fill the device, and no screen could take it off again.
    if (before?.key !== key) void quietly(() => dropSavedAudio(key))
    if (!before) void quietly(() => unpinAssets(story.id, assets))
    throw isStorageFull(error) ? storageFull() : error
  }
  clearUnpinned(story.id)
  announceSaved()
  if (before && before.key !== key) void quietly(() => dropSavedAudio(before.key))
}

const INSUFFICIENT_STORAGE = 507
const storageFull = () => new ApiError(INSUFFICIENT_STORAGE, translate('err.saveFailed'))
const isStorageFull = (error: unknown) => error instanceof DOMException && error.name === 'QuotaExceededError'

function currentAssetKeys(story: Story): string[] {
  const hd = shouldUseHd()
  if (!isCalmView()) return storyAssetKeys(story, { hd })
  return storyAssetKeys(story, { still: true, textOnly: isTextView(), play: story.format === 'play', hd })
}

// ---- Own stories are kept by themselves ----

const autoSaves = new Map<string, Promise<boolean>>()

/** Saves a finished story of the family's own, unless a parent took it off the device. */
export function autoSaveOwnStory(story: Story, track?: AudioTrack | null): Promise<boolean> {
  if (!trackToSave(story, track)) return Promise.resolve(false)
  const running = autoSaves.get(story.id)
  if (running) return running
  const save = saveFull(story, track).finally(() => autoSaves.delete(story.id))
  autoSaves.set(story.id, save)
  return save
}

async function saveFull(story: Story, track?: AudioTrack | null): Promise<boolean> {
  try {
    const full = story.scenes ? story : await fetchStory(story.id)
    const kept = full.audio?.find(({ id, status }) => id === track?.id && status === 'ready')
    const chosen = trackToSave(full, kept)
    if (!chosen) return false
    await saveStoryOffline(full, chosen)
    return true
  } catch {
    return false
  }
}

function trackToSave(story: Story, given?: AudioTrack | null): AudioTrack | undefined {
  if (!canSaveOffline() || !story.mine || story.drawing || isUnpinned(story.id)) return undefined
  const track = given?.status === 'ready' ? given : savedOrReadyAudio(story)
  if (track?.status !== 'ready') return undefined
  const entry = savedEntry(story.id)
  const isSaved = entry?.key === audioKey(track.id, track.v) && !entry.story.drawing
  return isSaved ? undefined : track
}

// ---- Letting go ----

/** Takes a story off the device; an own one is not saved by itself again. */
export async function removeSaved(id: string): Promise<void> {
  const entry = savedEntry(id)
  removeSavedEntry(id)
  if (entry?.story.mine) markUnpinned(id)
  announceSaved()
  if (!entry) return
  const { story, key } = entry
  const pinned = new Set([...storyAssetKeys(story), ...storyAssetKeys(story, { hd: true })])
  await Promise.all([quietly(() => dropSavedAudio(key)), quietly(() => unpinAssets(id, [...pinned]))])
}

export async function removeAllSaved(): Promise<void> {
  for (const id of savedIds()) await quietly(() => removeSaved(id))
  clearUnpinned()
}

/** A story to play: from the service, else as it was saved. */
export const fetchStoryOrSaved = (id: string): Promise<Story> =>
  withRetry(async (timeoutMs) => {
    try {
      return await fetchStory(id, timeoutMs)
    } catch (error) {
      const saved = savedEntry(id)
      if (!saved) throw error
      return saved.story
    }
  })
