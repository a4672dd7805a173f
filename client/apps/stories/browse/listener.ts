/** What a family has heard and seen of the library, and how one of its stories opens. */

import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { heardIds, nextPartId } from '../content/heard'
import { resolveAlias } from '../content/tales'
import { markWorldSeen, worldsSeen } from '../content/worldsSeen'

export type Listener = {
  /** Under the ids of today, newest first. */
  heard: string[]
  /** When each world was last looked into, by its id. */
  seen: Record<string, string>
  /** Opens the next part that wasn't heard yet. */
  open: (story: LibraryStory) => void
}

export function listenerOf(
  library: Pick<StoryLibrary, 'aliases'> | undefined,
  onPlay: (storyId: string) => void,
  alsoHeard: readonly string[] = [],
): Listener {
  const heard = [...new Set([...heardIds(), ...alsoHeard].map((id) => resolveAlias(library, id)))]
  return {
    heard,
    seen: worldsSeen(),
    open(story) {
      if (story.world) markWorldSeen(story.world.id)
      onPlay(nextPartId(story, heard))
    },
  }
}
