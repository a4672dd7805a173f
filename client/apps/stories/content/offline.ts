/** Saving whole stories on the device, and finding them again. */

import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { artKey } from '../media/addresses'
import { unpinArt } from '../media/artCache'
import { shouldUseHd } from '../media/hd'
import { audioKey, dropSavedAudio, saveAudioOffline } from '../media/narrationFiles'
import { isStorageFull, storageFull } from '../media/storageFull'
import { isCalmView, isTextView } from '../media/viewMode'
import { storyAssetKeys } from './assetKeys'
import { pinAssets } from './assets'
import { takeFromHand } from './atHand'
import { isOutage, whileFamilyStays } from './copies'
import { fetchStory } from './reads'
import { withRetry } from './retry'
import {
  announceSaved,
  hasRoomToSave,
  removeSavedEntries,
  removeSavedEntry,
  savedEntry,
  savedIds,
  savedOrReadyAudio,
  writeSavedEntry,
} from './saved'
import {
  clearUnpinned,
  forgetSaving,
  isUnpinned,
  markUnpinned,
  noteSaving,
  savingsUnderWay,
} from './savingNotes'

export const canSaveOffline = isNative

/** Shares the running job of a story. */
function oncePerStory<Rest extends unknown[], Result>(job: (story: Story, ...rest: Rest) => Promise<Result>) {
  const running = new Map<string, Promise<Result>>()
  return (story: Story, ...rest: Rest): Promise<Result> => {
    const joined = running.get(story.id)
    if (joined) return joined
    const started = job(story, ...rest).finally(() => running.delete(story.id))
    running.set(story.id, started)
    return started
  }
}

/** Keeps a story’s voice, pictures and sounds: all of them, or nothing. */
export const saveStoryOffline = oncePerStory(async (story, track: AudioTrack): Promise<void> => {
  if (!hasRoomToSave(story, true)) throw storageFull()
  const { id } = story
  const before = savedEntry(id)
  const key = audioKey(track.id, track.v)
  const assets = currentAssetKeys(story)
  // A parent may take the story off the device meanwhile, or sign out.
  const isWanted = () => id in savingsUnderWay()
  try {
    if (!noteSaving(id, track.id)) throw storageFull()
    await saveAudioOffline(track.id, track.v)
    await pinAssets(id, assets, isWanted)
    if (!isWanted()) throw new DOMException('Aborted', 'AbortError')
    if (!writeSavedEntry(id, { audio: track.id, key, story })) throw storageFull()
  } catch (error) {
    // What stayed behind would fill the device, and no screen could take it off again.
    const kept = savedEntry(id)
    if (kept?.key !== key) await quietly(() => dropSavedAudio(key))
    if (!kept) await quietly(() => unpinArt(id, assets))
    forgetSaving(id)
    throw error
  }
  forgetSaving(id)
  clearUnpinned(id)
  announceSaved()
  // A system short of room clears the pages’ databases, unless they ask to be spared.
  void quietly(() => navigator.storage.persist())
  if (before && before.key !== key) void quietly(() => dropSavedAudio(before.key))
})

/** Takes up the savings that ended with the app, as when the system needed its memory. */
export async function finishSavings(): Promise<void> {
  const isHere = whileFamilyStays()
  for (const [id, audio] of Object.entries(savingsUnderWay())) {
    try {
      const story = await fetchStoryOrSaved(id)
      if (!isHere()) return
      const track = story.audio?.find((one) => one.id === audio && one.status === 'ready')
      if (track && !isSaved(story, track)) await saveStoryOffline(story, track)
      forgetSaving(id)
    } catch (error) {
      if (isOutage(error) && isHere()) noteSaving(id, audio)
      else forgetSaving(id)
    }
  }
}

/** What the story needs as it is shown now, and its cover for the shelves. */
function currentAssetKeys(story: Story): string[] {
  const hd = shouldUseHd()
  const calm = { still: true, textOnly: isTextView(), play: story.format === 'play' }
  return [...coverKeys(story), ...storyAssetKeys(story, isCalmView() ? { ...calm, hd } : { hd })]
}

const coverKeys = ({ art }: Story) => (art ? [artKey(art)] : [])

function isSaved(story: Story, track: AudioTrack): boolean {
  const entry = savedEntry(story.id)
  return entry?.key === audioKey(track.id, track.v) && !entry.story.drawing
}

/** Saves a finished story of the family’s own, unless a parent took it off the device. Fails when nothing more fits. */
export async function autoSaveOwnStory(story: Story, track?: AudioTrack | null): Promise<boolean> {
  if (!trackToSave(story, track)) return false
  if (!hasRoomToSave(story, false)) throw storageFull()
  return saveFull(story, track)
}

const saveFull = oncePerStory(async (story, track?: AudioTrack | null): Promise<boolean> => {
  const isHere = whileFamilyStays()
  try {
    const full = story.scenes ? story : await fetchStory(story.id)
    const kept = full.audio?.find(({ id, status }) => id === track?.id && status === 'ready')
    const chosen = trackToSave(full, kept)
    if (!chosen || !isHere()) return false
    await saveStoryOffline(full, chosen)
    return true
  } catch (error) {
    if (isStorageFull(error)) throw error
    return false
  }
})

function trackToSave(story: Story, given?: AudioTrack | null): AudioTrack | undefined {
  if (!canSaveOffline() || !story.mine || story.drawing || isUnpinned(story.id)) return undefined
  const track = given?.status === 'ready' ? given : savedOrReadyAudio(story)
  return track?.status === 'ready' && !isSaved(story, track) ? track : undefined
}

/** Takes a story off the device; an own one is not saved by itself again. */
export async function removeSaved(id: string): Promise<void> {
  const entry = savedEntry(id)
  forgetSaving(id)
  removeSavedEntry(id)
  if (entry?.story.mine) markUnpinned(id)
  announceSaved()
  if (!entry) return
  const { story, key } = entry
  const pinned = [...coverKeys(story), ...storyAssetKeys(story), ...storyAssetKeys(story, { hd: true })]
  await Promise.all([quietly(() => dropSavedAudio(key)), quietly(() => unpinArt(id, pinned))])
}

/** Takes all of them off the device. Their pictures are cleared away with those of every other story. */
export async function removeAllSaved(): Promise<void> {
  const voices = savedIds().flatMap((id) => savedEntry(id)?.key ?? [])
  for (const id of Object.keys(savingsUnderWay())) forgetSaving(id)
  removeSavedEntries()
  clearUnpinned()
  announceSaved()
  await Promise.all(voices.map((key) => quietly(() => dropSavedAudio(key))))
}

/** A saved story opens after so long on a network that hangs. */
const LONGEST_WAIT_MS = 3_000

/** A story to play: from the service, else as it was saved. */
export const fetchStoryOrSaved = (id: string): Promise<Story> => {
  const atHand = takeFromHand(id)
  if (atHand) return Promise.resolve(atHand)
  return withRetry(async (timeoutMs) => {
    const saved = savedEntry(id)?.story
    if (!saved) return fetchStory(id, timeoutMs)
    try {
      return await fetchStory(id, Math.min(timeoutMs, LONGEST_WAIT_MS))
    } catch {
      return saved
    }
  })
}
