/** Finding one's way in the service's answers: no request is made here. */

import type {
  AudioTrack,
  LibraryStory,
  OwnStory,
  Pictures,
  Story,
  StoryLibrary,
  StorySummary,
} from '../../../../shared/stories/records'
import { currentLang } from '../../../core/text/catalogue'

type Library = StoryLibrary | null | undefined
type Aliases = Pick<StoryLibrary, 'aliases'> | null | undefined

/** The id under which a story is known today. */
export function resolveAlias(library: Aliases, id: string): string {
  const aliases = library?.aliases
  // Only own keys count, so an id such as `constructor` stays itself. One step is taken: an alias
  // that leads to another alias isn't followed further.
  return aliases && Object.hasOwn(aliases, id) ? (aliases[id] ?? id) : id
}

/** Titles in another language than the page's say so, for whoever has them read out. */
export function withSpokenTitles(library: StoryLibrary): StoryLibrary {
  const { lang } = library
  // Without a difference the same object comes back, not a copy. Otherwise the stories are copied
  // with the library's language, and `play` stays as it was.
  if (!lang || lang === currentLang) return library
  return { ...library, stories: library.stories.map((story) => ({ ...story, lang })) }
}

/**
 * Whole stories win over parts and versions, and `play` comes last. A part or version has no
 * pictures here, so it borrows those of the story that holds it; a version also takes its minutes,
 * and its title when its own is empty.
 */
export function findStorySummary(library: Library, id: string): StorySummary | null {
  if (!library) return null
  const wanted = resolveAlias(library, id)
  const story = library.stories.find((item) => item.id === wanted)
  if (story) return summaryOf(story)
  for (const item of library.stories) {
    const part = item.series?.parts.find(({ id }) => id === wanted)
    if (part) return { ...picturesOf(item), id: part.id, title: part.title, minutes: part.minutes }
    const version = item.world?.versions.find(({ id }) => id === wanted)
    if (version) {
      return {
        ...picturesOf(item),
        id: version.id,
        title: version.title || item.title,
        minutes: item.minutes,
      }
    }
  }
  const play = library.play?.find((item) => item.id === wanted)
  return play ? summaryOf(play) : null
}

const summaryOf = (item: LibraryStory): StorySummary => ({
  ...picturesOf(item),
  id: item.id,
  title: item.title,
  lang: item.lang,
  minutes: item.minutes,
})

/**
 * Naming the fields keeps the rest of a library story, such as its series and world, out of the
 * summary.
 */
function picturesOf({ cover, art, anim, imgHd, imgWide, animWide }: Pictures): Pictures {
  return { cover, art, anim, imgHd, imgWide, animWide }
}

/** Whether the library still offers a story that was opened earlier. */
export function isInLibrary(library: Library, id: string, story: Pick<Story, 'series' | 'lang'>): boolean {
  // While no library is loaded, nothing can be called gone.
  if (!library) return true
  const wanted = resolveAlias(library, id)
  // A world lists versions by id, so a later part of a version is recognised by its first part. A
  // story without a series falls back to its own id.
  const first = resolveAlias(library, story.series?.parts[0]?.id ?? id)
  const isOffered =
    library.stories.some(
      (item) =>
        item.id === wanted ||
        item.series?.parts.some((part) => part.id === wanted) ||
        item.world?.versions.some((version) => version.id === wanted || version.id === first),
    ) || library.play?.some((item) => item.id === wanted)
  if (isOffered) return true
  // A library in another language can't tell that a story is gone. If either language is unknown,
  // the story counts as gone.
  return Boolean(library.lang && story.lang && library.lang !== story.lang)
}

/** Stories to continue with: the loved ones, the recent ones, and the rest. */
export function groupTales<Tale extends Pick<LibraryStory, 'id' | 'series'>>(
  stories: readonly Tale[],
  lovedIds: readonly string[],
  recentIds: readonly string[],
): { loved: Tale[]; recent: Tale[]; rest: Tale[] } {
  const openings = stories.filter((tale) => !tale.series || tale.series.parts[0]?.id === tale.id)
  // Keeps the order of the ids, drops repeated ones, and skips an id that matches no opening,
  // since `flatMap` flattens the empty list away.
  const pick = (ids: readonly string[]) =>
    [...new Set(ids)].flatMap((id) => openings.find((tale) => tale.id === id) ?? [])
  const loved = pick(lovedIds)
  const recent = pick(recentIds).filter((tale) => !loved.includes(tale))
  return { loved, recent, rest: openings.filter((tale) => !loved.includes(tale) && !recent.includes(tale)) }
}

const LONGEST_CHAIN = 100

/** Which part of its chain of sequels an own story is. */
export function serialNumber(
  story: Pick<OwnStory, 'prevId'>,
  ownStories: readonly Pick<OwnStory, 'id' | 'prevId'>[],
): number {
  let number = 1
  let previous = story.prevId
  // The number goes up before the predecessor is looked up, so a deleted one still counts: a story
  // whose `prevId` finds nothing is number 2. The limit ends a chain that leads back to itself.
  while (previous && number < LONGEST_CHAIN) {
    number++
    const id = previous
    previous = ownStories.find((other) => other.id === id)?.prevId
  }
  return number
}

/**
 * Falls back to the first track when none is ready, so a caller has to look at `status` before
 * playing.
 */
export const readyAudio = (story: Pick<Story, 'audio'>): AudioTrack | null =>
  story.audio?.find((track) => track.status === 'ready') ?? story.audio?.[0] ?? null
