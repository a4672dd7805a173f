/** The one story that Home puts forward this evening. */

import type { LibraryStory, OwnStory, SeriesPart, StoryLibrary } from '../../../../shared/stories/records'
import { firstSeriesInProgress, nextPartId } from '../content/heard'
import { serialNumber } from '../content/tales'

const NEW_FOR_MS = 57_600_000

export type Hero =
  | { kind: 'own'; story: OwnStory }
  /** The own story that can be continued, and which part that would be. */
  | { kind: 'next'; story: OwnStory; n: number }
  | { kind: 'series'; item: LibraryStory; next: SeriesPart; n: number }
  | { kind: 'day'; item: LibraryStory }

/** A story of the family's own that is new, a sequel to one, the series they are in, or the story of the day. */
export function pickHero(
  own: readonly OwnStory[],
  library: Pick<StoryLibrary, 'stories'> | undefined,
  sequelTo: string | null,
  now: number,
  heard: readonly string[],
): Hero | undefined {
  const fresh = own.find((story) => now - Date.parse(story.createdAt) < NEW_FOR_MS)
  if (fresh) return { kind: 'own', story: fresh }

  const continued = own.find((story) => story.id === sequelTo)
  if (continued) return { kind: 'next', story: continued, n: serialNumber(continued, own) + 1 }

  const stories = library?.stories ?? []
  return seriesHero(stories, heard) ?? dayHero(stories)
}

function seriesHero(stories: readonly LibraryStory[], heard: readonly string[]): Hero | undefined {
  const item = firstSeriesInProgress(stories, heard)
  if (!item) return undefined
  const parts = item.series?.parts ?? []
  const index = parts.findIndex(({ id }) => id === nextPartId(item, heard))
  const next = parts[index]
  return next && { kind: 'series', item, next, n: index + 1 }
}

function dayHero(stories: readonly LibraryStory[]): Hero | undefined {
  const item = stories.find((story) => story.ofDay)
  return item && { kind: 'day', item }
}

/** Whose picture the hero shows. */
export const heroStory = (hero: Hero): LibraryStory | OwnStory => ('item' in hero ? hero.item : hero.story)

/** The story that a tap begins; nothing when the next part is yet to be made up. */
export function playedId(hero: Hero | undefined): string | undefined {
  if (!hero || hero.kind === 'next') return undefined
  return hero.kind === 'series' ? hero.next.id : heroStory(hero).id
}

/** The library's own record of the hero, which the shelves then leave out. */
export const heroItem = (hero: Hero | undefined): LibraryStory | undefined =>
  hero && 'item' in hero ? hero.item : undefined
