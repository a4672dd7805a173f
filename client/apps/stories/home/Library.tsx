/** All stories of one shelf: the whole library, its classics, or those about one topic. */

import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { Sheet } from '../../../kit/Sheet'
import { LongList } from '../browse/LongList'
import { listenerOf } from '../browse/listener'
import { lengthText, StoryTile } from '../browse/StoryTile'
import styles from './Library.module.css'

const ICON_PX = 44

type LibraryProps = {
  /**
   * Only stories and aliases are needed, so a caller can hand in part of a library, such as one
   * topic.
   */
  lib: Pick<StoryLibrary, 'aliases'> & { stories: LibraryStory[] }
  title?: string
  onClose: () => void
  onPlay: (storyId: string) => void
}

/**
 * An empty shelf gets a text of its own, and LongList then has nothing to draw.
 */
export default function Library({ lib, title, onClose, onPlay }: LibraryProps) {
  // One listener serves all tiles: through it a tile opens its story and learns what was heard of
  // a series.
  const listener = listenerOf(lib, onPlay)
  return (
    <Sheet title={title ?? translate('st.shelf')} onClose={onClose} tall wide>
      {lib.stories.length === 0 && <p class={styles.empty}>{translate('st.lib.empty')}</p>}
      <LongList
        class={styles.stories}
        items={lib.stories}
        draw={(story) => (
          <StoryTile
            key={story.id}
            story={story}
            listener={listener}
            line={`${lengthText(story)} · ${translate('st.tile.age', { n: story.age })}`}
            size={ICON_PX}
            hasProgress
          />
        )}
      />
      <i class={styles.foot} />
    </Sheet>
  )
}
