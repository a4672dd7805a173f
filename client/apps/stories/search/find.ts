/** Finding stories by their words and by what a parent has chosen. */

import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { cultureBucket, sortByCulture } from '../browse/culture'
import { resolveAlias } from '../content/tales'
import type { HeroFilter } from '../content/vocabulary'

const UNRATED = 2.2
const SEPARATORS = /[\s,.;:!?()«»"']+/

/** In lower case, the İ of a Turkish text is an i with a dot of its own. */
const TURKISH_I = /ı|i\u0307/g

export const normalizeSearch = (text: string): string =>
  text.normalize('NFKC').toLowerCase().replaceAll('ё', 'е').replace(TURKISH_I, 'i').trim()

export const searchTokens = (query: string): string[] =>
  normalizeSearch(query).split(SEPARATORS).filter(Boolean)

export type Filters = {
  /** None of them means any. */
  heroes: readonly HeroFilter[]
  /** A topic, or `classic`. */
  topic?: string
  worry?: string
}

/** What a topic and a worry are called on the screen. */
export type Labels = Record<'topic' | 'worry', (key: string) => string | undefined>

type Library = Pick<StoryLibrary, 'stories' | 'lang' | 'aliases'>

/** The best finds first: by their title, then what this family hasn't heard, then what others loved. */
export function searchStories(
  library: Library,
  query: string,
  filters: Filters,
  heard: readonly string[],
  labels: Labels,
): LibraryStory[] {
  const tokens = searchTokens(query)
  const heardSet = new Set(heard)
  const finds = library.stories.flatMap((story) => {
    if (!passes(story, filters)) return []
    const text = tokens.length > 0 ? normalizeSearch(wordsOf(story, labels)) : ''
    if (!tokens.every((token) => text.includes(token))) return []
    return { story, hit: titleHit(story, tokens), isHeard: isHeard(story, library, heardSet) }
  })
  finds.sort(
    (one, other) =>
      other.hit - one.hit ||
      Number(one.isHeard) - Number(other.isHeard) ||
      (other.story.rating ?? UNRATED) - (one.story.rating ?? UNRATED),
  )
  const stories = finds.map(({ story }) => story)
  return filters.topic === 'classic' ? sortByCulture(stories, cultureBucket(library.lang)) : stories
}

function passes(story: LibraryStory, { heroes, topic, worry }: Filters): boolean {
  if (heroes.length > 0 && !(story.hero && heroes.includes(story.hero))) return false
  if (topic === 'classic' && !story.culture) return false
  if (topic && topic !== 'classic' && !story.topics?.includes(topic)) return false
  return !worry || Boolean(story.cases?.includes(worry))
}

const wordsOf = (story: LibraryStory, labels: Labels): string =>
  [
    story.title,
    story.summary,
    story.world?.title,
    ...(story.series?.parts ?? []).map(({ title }) => title),
    ...(story.topics ?? []).map(labels.topic),
    ...(story.cases ?? []).map(labels.worry),
  ].join(' ')

/** 2 with all words in the title, 1 with some of them. */
function titleHit({ title }: LibraryStory, tokens: readonly string[]): number {
  const text = normalizeSearch(title)
  const hits = tokens.filter((token) => text.includes(token)).length
  if (hits === 0) return 0
  return hits === tokens.length ? 2 : 1
}

/** A series counts as heard once all of its parts are. */
function isHeard(story: LibraryStory, library: Library, heard: ReadonlySet<string>): boolean {
  const isKnown = (id: string) => heard.has(resolveAlias(library, id)) || heard.has(id)
  return story.series ? story.series.parts.every(({ id }) => isKnown(id)) : isKnown(story.id)
}
