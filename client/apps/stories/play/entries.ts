/** What can be coloured: the family's own stories, then the library's, then its heroes. */

import type { CastMember, LibraryStory, OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { fetchStoryColoring } from '../colouring/requests'
import { type ColoringSource, coloringSourcesForStory, storyArtSources } from '../colouring/sources'
import type { HistoryEntry } from '../content/history'
import { portraitUrl } from '../content/links'

export type ColoringEntry = {
  key: string
  /** What the placeholder is chosen by. */
  id: string
  /** None for portraits. */
  art?: string
  night: boolean
  title: string
  pages: ColoringSource[]
  /** Begins to fetch the rest of what the story has to colour. */
  more?: () => Promise<ColoringSource[]>
}

type Family = {
  own: readonly OwnStory[]
  lib?: StoryLibrary
  cast: readonly CastMember[]
  history: readonly HistoryEntry[]
  age: number
}

export function coloringEntries({ own, lib, cast, history, age }: Family): ColoringEntry[] {
  // Shared by both filters below, so their order matters: the family's stories claim their
  // pictures first, and a library story with the same art drops out.
  const arts = new Set<string>()
  /** A picture that two stories share is offered once. */
  const isNew = ({ art }: { art?: string }) => {
    // A story without art is dropped too. The test also records the picture, so asking twice about
    // one story would refuse it the second time.
    if (!art || arts.has(art)) return false
    arts.add(art)
    return true
  }

  const mine = own.filter(isNew).map((story) => ({
    key: `own:${story.id}`,
    id: story.id,
    art: story.art,
    night: true,
    title: story.title,
    pages: storyArtSources(story),
    more: () => coloringSourcesForStory(story, cast, age),
  }))

  // Sorted before it is filtered, so of two library stories with one picture the one placed
  // earlier in the history stays.
  const library = recentFirst(lib?.stories ?? [], history)
    .filter(isNew)
    .map((story) => ({
      key: `tale:${story.id}`,
      id: story.cover ?? story.id,
      art: story.art,
      night: false,
      title: story.title,
      pages: storyArtSources({ art: story.art, title: story.title }),
      more: () => morePages(story, cast, age),
    }))

  // Members without a portrait give an empty list, which flatMap removes. Portraits bypass isNew
  // and have no more to fetch.
  const portraits = cast.flatMap((member) =>
    member.portrait
      ? {
          key: `cast:${member.id}`,
          id: member.id,
          night: false,
          title: member.name,
          pages: [{ src: { cast: member.id }, title: member.name, thumb: portraitUrl(member), hero: true }],
        }
      : [],
  )
  return [...mine, ...library, ...portraits]
}

function recentFirst(stories: readonly LibraryStory[], history: readonly HistoryEntry[]): LibraryStory[] {
  const placeOf = ({ id }: LibraryStory) => {
    const place = history.findIndex((entry) => entry.id === id)
    // Stories that aren't in the history share the place after its end and keep their library
    // order, as the sort is stable. With history b, a the stories a, b, c get places 1, 0, 2 and
    // come out as b, a, c.
    return place < 0 ? history.length : place
  }
  return [...stories].sort((one, other) => placeOf(one) - placeOf(other))
}

async function morePages({ id, title, world }: LibraryStory, cast: readonly CastMember[], age: number) {
  // The art comes from the answer, not from the library story, and a failed request rejects the
  // promise that more() returned.
  const { art, scenes = [], faces } = await fetchStoryColoring(id)
  // Each scene keeps its index in the answer, starting at 0.
  const pictures = scenes.map((scene, at) => ({ at, art: scene }))
  return coloringSourcesForStory({ title, world, art, faces, scenes: pictures, mine: false }, cast, age)
}
