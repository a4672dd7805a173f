import type { ComponentChildren } from 'preact'
import { useRef, useState } from 'preact/hooks'
import type { LibraryStory } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { HeartIcon } from '../../../kit/icons'
import { CARD_WINDOW, useMediaQuery } from '../../../kit/mediaQuery'
import { prefetchCovers, tilePictures } from '../art/loaded'
import tiles from '../browse/tiles.module.css'
import styles from './shelves.module.css'
import { SHELF_TILES, type TopicShelfRecord } from './topicShelves'

/** A row grows when so little of it is left to scroll. */
const NEAR_END_PX = 400
/** Whoever has scrolled this far may scroll on. */
const WARM_AFTER_PX = 40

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
  const hasGrid = useMediaQuery(CARD_WINDOW)
  const { topic, all, head, list } = shelf
  const row = useGrowingRow(list)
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

/** A row that shows ten stories, and ten more whenever its end comes near. */
function useGrowingRow(list: readonly LibraryStory[]) {
  const [{ shown, before }, setRow] = useState({ shown: SHELF_TILES, before: SHELF_TILES })
  const grownAtWidth = useRef(0)
  const warmedTo = useRef(SHELF_TILES)

  const warm = (from: number, to: number) => {
    const end = Math.min(to, list.length)
    if (end <= warmedTo.current) return
    const ahead = list.slice(Math.max(from, warmedTo.current), end)
    warmedTo.current = end
    void prefetchCovers(ahead.flatMap(tilePictures))
  }

  return {
    shown,
    entranceOf: (index: number) => (index >= before ? index - before : undefined),
    onScroll({ currentTarget: row }: { currentTarget: HTMLElement }) {
      const { scrollWidth, clientWidth } = row
      // Rows that run from right to left count backwards.
      const distance = Math.abs(row.scrollLeft)
      if (distance > WARM_AFTER_PX) warm(shown, shown + SHELF_TILES)
      const isNearEnd = scrollWidth - distance - clientWidth <= NEAR_END_PX
      if (!isNearEnd || scrollWidth === grownAtWidth.current || shown >= list.length) return
      grownAtWidth.current = scrollWidth
      const next = Math.min(shown + SHELF_TILES, list.length)
      setRow({ shown: next, before: shown })
      warm(next, next + SHELF_TILES)
    },
  }
}
