/*
 * Draws the shelf of one topic from a record that topicShelves made. The heading offers the way to
 * all its stories only when the head doesn't hold them. Below it stands either the head alone or a
 * row that scrolls and draws as much of the list as its hook has let in. The caller draws the
 * tiles.
 */
import type { ComponentChildren } from 'preact'
import type { LibraryStory } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { HeartIcon } from '../../../kit/icons'
import { CARD_WINDOW, useMediaQuery } from '../../../kit/mediaQuery'
import { prefetchCovers, tilePictures } from '../art/loaded'
import tiles from '../browse/tiles.module.css'
import { useGrowingRow } from '../browse/useGrowingRow'
import styles from './shelves.module.css'
import type { TopicShelfRecord } from './topicShelves'

const warmTiles = (ahead: readonly LibraryStory[]) => void prefetchCovers(ahead.flatMap(tilePictures))

type TopicShelfProps = {
  shelf: TopicShelfRecord
  /** Who likes the topic, in words. */
  fans: string
  /** Shows the head alone, in a grid. */
  isGrid?: boolean
  onAll: () => void
  /** Draws a tile; one that has just joined the row gets its place among the new ones. */
  tile: (story: LibraryStory, entrance?: number) => ComponentChildren
}

export function TopicShelf({ shelf, fans, isGrid, onAll, tile }: TopicShelfProps) {
  // Decides only when isGrid is left out: a given false forces the row even in a window that
  // matches.
  const hasGrid = useMediaQuery(CARD_WINDOW)
  const { topic, all, head, list } = shelf
  // Called even when the head alone is drawn, since hooks must run in the same order on every
  // render.
  const row = useGrowingRow(list, warmTiles)
  return (
    <section class={tiles.shelf}>
      <h2 class={controls.label}>
        {translate(`st.topic.${topic}`)}
        {shelf.fans > 0 && (
          <span class={styles.fans}>
            <HeartIcon />
            {fans}
          </span>
        )}
        {all.length > head.length && (
          <button type="button" onClick={onAll}>
            {translate('st.shelf.all', { n: all.length })}
          </button>
        )}
      </h2>
      {(isGrid ?? hasGrid) ? (
        <div class={tiles.row}>{head.map((story) => tile(story))}</div>
      ) : (
        <div class={tiles.row} onScroll={row.onScroll}>
          {list.slice(0, row.shown).map((story, index) => tile(story, row.entranceOf(index)))}
        </div>
      )}
    </section>
  )
}
