import type {
  CastMember,
  Drawing,
  LibraryStory,
  OwnStory,
  StoryLibrary,
} from '../../../../shared/stories/records'

export type PlayTabProps = {
  title: string
  inTopbar: boolean
  /** The toys shelf, while the family has a child that plays with them. */
  toys?: { items: LibraryStory[]; years: number; onPlay: (storyId: string) => void }
  own: OwnStory[]
  lib?: StoryLibrary
  cast: CastMember[]
  drawings: Drawing[]
  age: number
  ages: number[]
  onDrawn: () => void
  onSettings: () => void
}

export default function PlayTab(_: PlayTabProps) {
  return null
}
