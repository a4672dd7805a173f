/** Which topics get a shelf of their own, and in which order. */

import type { LibraryStory } from '../../../../shared/stories/records'
import { SHELF_TILES } from '../browse/useGrowingRow'
import { STORY_TOPICS, type StoryTopic } from '../content/vocabulary'

/** What a topic must have to be worth a shelf; one that a child likes is worth it with a single story. */
const FEWEST = { stories: 3, newOnes: 2 }
const FEWEST_LIKED = { stories: 1, newOnes: 1 }

export type TopicShelfRecord = {
  topic: StoryTopic
  all: LibraryStory[]
  /** The stories that no shelf above shows come first. */
  list: LibraryStory[]
  head: LibraryStory[]
  /** How many of the kids like it. */
  fans: number
}

export function topicShelves(
  stories: readonly LibraryStory[],
  likes: readonly (readonly string[])[],
  shownAbove: readonly LibraryStory[],
): TopicShelfRecord[] {
  const shown = new Set(shownAbove.map(({ id }) => id))
  const topics = STORY_TOPICS.map((topic) => ({
    topic,
    all: stories.filter((story) => story.topics?.includes(topic)),
    fans: likes.filter((liked) => liked.includes(topic)).length,
  }))
  // Among topics that nobody has picked, the fullest shelf comes first.
  topics.sort((one, other) => other.fans - one.fans || (one.fans ? 0 : other.all.length - one.all.length))

  return topics.flatMap(({ topic, all, fans }) => {
    const fewest = fans ? FEWEST_LIKED : FEWEST
    const newOnes = all.filter(({ id }) => !shown.has(id))
    if (all.length < fewest.stories || newOnes.length < fewest.newOnes) return []
    const list = [...newOnes, ...all.filter(({ id }) => shown.has(id))]
    for (const { id } of newOnes) shown.add(id)
    return { topic, all, list, head: list.slice(0, SHELF_TILES), fans }
  })
}
