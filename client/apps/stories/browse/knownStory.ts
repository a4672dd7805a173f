/** Finding the picture and the title of a story that was opened some time ago. */

import type { OwnStory, Pictures, StoryLibrary } from '../../../../shared/stories/records'
import { cachedStory } from '../content/copies'
import type { HistoryEntry } from '../content/history'
import { savedEntry } from '../content/saved'
import { findStorySummary, isInLibrary, resolveAlias } from '../content/tales'

export type KnownStory = Pictures & {
  id: string
  title: string
  /** A story of the library speaks as the library does. */
  lang?: string
  minutes: number
  /** A family's own story, drawn in the night look. */
  mine: boolean
}

export type Shelves = {
  own: readonly OwnStory[]
  lib: StoryLibrary | undefined
  /** The language versions chosen for single books. */
  versions: Record<string, string>
}

/** A story as the family knows it now, or nothing when nobody has it any more. */
export function knownStory(id: string, { own, lib, versions }: Shelves): KnownStory | undefined {
  const mine = own.find((story) => story.id === id)
  if (mine) return { ...knownAs(mine), cover: undefined, mine: true }

  const today = resolveAlias(lib, id)
  const version = versions[today] ?? versions[id]
  const translated =
    version && version !== today ? (savedEntry(version)?.story ?? cachedStory(version)) : undefined
  if (translated) return knownAs(translated)

  const offered = findStorySummary(lib, id)
  if (offered) return knownAs(offered)

  const saved = savedEntry(today) ?? savedEntry(id)
  if (saved) return knownAs(saved.story)

  const kept = cachedStory(today) ?? cachedStory(id)
  return kept && isInLibrary(lib, id, kept) ? knownAs(kept) : undefined
}

type AnyStory = Omit<KnownStory, 'mine'> & { mine?: boolean }

export const knownAs = (story: AnyStory): KnownStory => ({
  id: story.id,
  cover: story.cover,
  art: story.art,
  anim: story.anim,
  imgHd: story.imgHd,
  imgWide: story.imgWide,
  animWide: story.animWide,
  title: story.title,
  lang: story.lang,
  minutes: story.minutes,
  mine: story.mine === true,
})

export type ReadStory = { entry: HistoryEntry; today: string; story: KnownStory }

/** The stories behind a reading history, each one once, the newest first. */
export function readStories(entries: readonly HistoryEntry[], shelves: Shelves): ReadStory[] {
  const seen = new Set<string>()
  return entries.flatMap((entry) => {
    const today = resolveAlias(shelves.lib, entry.id)
    const story = seen.has(today) ? undefined : knownStory(entry.id, shelves)
    if (!story) return []
    seen.add(today)
    return { entry, today, story }
  })
}
