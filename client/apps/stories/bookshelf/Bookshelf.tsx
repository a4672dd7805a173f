import type { OwnStory, StoryLibrary } from '../../../../shared/stories/records'

export type BookshelfProps = {
  own: OwnStory[]
  lib?: StoryLibrary
  /** Ids of the favourites, the newest first. */
  favs: string[]
  inTopbar: boolean
  onPlay: (storyId: string) => void
  onSettings: () => void
}

export default function Bookshelf(_: BookshelfProps) {
  return null
}
