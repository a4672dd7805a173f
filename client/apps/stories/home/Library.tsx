/** All stories of one shelf: the whole library, its classics, or those about one topic. */

import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { Sheet } from '../../../kit/Sheet'
import { useBatches } from './batches'
import styles from './Library.module.css'
import { listenerOf } from './listener'
import { lengthText, StoryTile } from './StoryTile'

const ICON_PX = 44

export type LibraryProps = {
  lib: Pick<StoryLibrary, 'aliases'> & { stories: LibraryStory[] }
  title?: string
  onClose: () => void
  onPlay: (storyId: string) => void
}

export default function Library({ lib, title, onClose, onPlay }: LibraryProps) {
  const listener = listenerOf(lib, onPlay)
  const { shown, end } = useBatches(lib.stories)
  return (
    <Sheet title={title ?? translate('st.shelf')} onClose={onClose} tall wide>
      {lib.stories.length === 0 && <p class={styles.empty}>{translate('st.lib.empty')}</p>}
      <div class={styles.stories}>
        {shown.map((story) => (
          <StoryTile
            key={story.id}
            story={story}
            listener={listener}
            line={`${lengthText(story)} · ${translatePlural('vac.age.years', story.age)}`}
            size={ICON_PX}
            hasProgress
          />
        ))}
      </div>
      <i ref={end} />
      <i class={styles.foot} />
    </Sheet>
  )
}
