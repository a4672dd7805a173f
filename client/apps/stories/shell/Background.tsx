import type { OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { useMaking } from './making'
import { useStoriesAtHand } from './storiesAtHand'
import { useUnsent } from './unsent'

type BackgroundProps = {
  library?: StoryLibrary
  own: OwnStory[]
  isOrdering: boolean
  onOwn: (own: OwnStory[]) => void
  onDrawn: () => void
}

/** What is done for the family behind all screens, once the first one stands. */
export default function Background({ library, own, isOrdering, onOwn, onDrawn }: BackgroundProps) {
  useMaking(own, isOrdering, onOwn)
  useStoriesAtHand(library, own)
  useUnsent(onDrawn)
  return null
}
