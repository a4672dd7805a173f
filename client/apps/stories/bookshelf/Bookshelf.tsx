/** The family's own shelf: what it reads, loves, keeps on the device and has made up. */

import { useState } from 'preact/hooks'
import sleepingCat from '../../../../assets/stories/shelf-empty.webp'
import type { LibraryStory, OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon, HeartIcon } from '../../../kit/icons'
import { useMediaQuery } from '../../../kit/mediaQuery'
import { useOnline } from '../../../kit/online'
import { Segmented } from '../../../kit/Segmented'
import { TabHead } from '../../../kit/TabHead'
import tab from '../../../kit/tab.module.css'
import { BigStory } from '../browse/BigStory'
import { Facts } from '../browse/Facts'
import { LongList } from '../browse/LongList'
import { StoryRow } from '../browse/StoryRow'
import { Tile } from '../browse/Tile'
import tiles from '../browse/tiles.module.css'
import { useBookVersions } from '../content/bookVersions'
import { type HistoryEntry, historyPercent, historyProgressText, useReadingHistory } from '../content/history'
import { useSavedStories } from '../content/saved'
import styles from './Bookshelf.module.css'
import { type Book, bookshelf, type ShelfId } from './shelves'

/**
 * Handed to each tile of the shelf as its `size`.
 */
const ICON_PX = 36
/** Here the card is wider than it is high. */
const PHONE = '(max-width: 34.9rem)'

/**
 * Pairs of a shelf's id and the key of its label, in the order of the switch. Each id is also used
 * to look up its books in `shelves`, so both must match.
 */
const SHELVES = [
  ['all', 'st.hist.all'],
  ['fav', 'st.fav.shelf'],
  ['saved', 'st.dl.shelf'],
  ['own', 'st.own'],
] as const

/** How far the shelf was drawn when the family left its tab. */
const place = { drawn: 0 }

/**
 * Favourites come in as bare ids and `lib` may be absent; `bookshelf` brings them together with
 * the family's own stories.
 */
type BookshelfProps = {
  own: OwnStory[]
  lib?: StoryLibrary
  /** Ids of the favourites, the newest first. */
  favs: string[]
  inTopbar: boolean
  /**
   * Gets the id of the pressed story, be it the one to continue, a tile, or tonight's suggestion
   * on an empty shelf.
   */
  onPlay: (storyId: string) => void
  onSettings: () => void
}

/**
 * Gathers what the hooks know about history, saved stories, versions and the network, and hands it
 * all to `bookshelf`, which sorts it into the book to continue and the lists by shelf. What
 * remains here is to choose a shelf and draw it.
 */
export default function Bookshelf({ own, lib, favs, inTopbar, onPlay, onSettings }: BookshelfProps) {
  const history = useReadingHistory()
  const saved = useSavedStories()
  const versions = useBookVersions()
  const isOnline = useOnline()
  // Affects nothing but the shape of the large card for the book to continue.
  const isPhone = useMediaQuery(PHONE)
  // Holds the family's wish, which may differ from what is drawn; `shown` is the shelf in view.
  const [chosen, setChosen] = useState<ShelfId>('all')

  const { continued, shelves } = bookshelf({ own, lib, versions, history, favs, saved, isOnline })
  // 'all' stays even when it is empty, so there is at least one shelf to show. The switch appears
  // once a second one has books.
  const filled = SHELVES.filter(([id]) => id === 'all' || shelves[id].length > 0)
  // A chosen shelf can run empty while it is open. If the last heart goes while 'fav' is chosen,
  // 'all' is shown; since `chosen` isn't touched, 'fav' returns as soon as it has a book again.
  const shown = filled.some(([id]) => id === chosen) ? chosen : 'all'
  // The cat appears when there is neither a book to continue nor one on a shelf. A single book in
  // 'own' is enough to keep it away, even if 'all' were empty.
  const isEmpty = !continued && filled.every(([id]) => shelves[id].length === 0)

  return (
    <main class={tab.page}>
      <TabHead title={translate('st.bookshelf.title')} inTopbar={inTopbar} onSettings={onSettings} />
      {isEmpty && <EmptyShelf tonight={lib?.stories.find(({ ofDay }) => ofDay)} onPlay={onPlay} />}
      <div class={classes(continued && styles.spread)}>
        {continued?.entry && (
          <section class={styles.continued}>
            <h2 class={controls.label}>{translate('st.own.continue')}</h2>
            <BigStory
              id={continued.id}
              pictures={continued}
              mine={continued.mine}
              title={continued.title}
              lang={continued.lang}
              line={historyProgressText(continued.entry)}
              percent={historyPercent(continued.entry)}
              class={styles.big}
              isWide={isPhone}
              hasFoot
              isLeading
              onPress={() => onPlay(continued.id)}
            />
          </section>
        )}
        <div>
          {filled.length > 1 && (
            <Segmented<ShelfId>
              class={styles.shelves}
              value={shown}
              items={filled.map(([id, key]) => [id, translate(key)])}
              label={translate('st.bookshelf.title')}
              onChange={setChosen}
            />
          )}
          <div class={tiles.filled}>
            <LongList
              class={tiles.grid}
              about={shown}
              place={place}
              items={shelves[shown]}
              draw={(book) => (
                <ShelfTile
                  key={book.id}
                  book={book}
                  hasHeart={shown !== 'fav'}
                  onPress={() => onPlay(book.id)}
                />
              )}
            />
          </div>
        </div>
      </div>
    </main>
  )
}

/**
 * `tonight` is the library's first story marked `ofDay`. Without a library or such a story, the
 * text stands alone and no row is drawn.
 */
type EmptyShelfProps = { tonight?: LibraryStory; onPlay: (storyId: string) => void }

/** Nobody has read anything yet, so the cat has the shelf for itself. */
const EmptyShelf = ({ tonight, onPlay }: EmptyShelfProps) => (
  <section class={styles.empty}>
    <span class={classes(controls.cut, styles.cat)} data-leading>
      <img src={sleepingCat} alt="" decoding="async" draggable={false} />
    </span>
    <div>
      <h2>{translate('st.bookshelf.empty')}</h2>
      <p>{translate('st.bookshelf.emptyText')}</p>
      {tonight && (
        <StoryRow story={tonight} isLit onPress={() => onPlay(tonight.id)}>
          <Facts text={translate('st.today.day', { n: tonight.minutes })} />
        </StoryRow>
      )}
    </div>
  </section>
)

/**
 * `hasHeart` is false on the favourites shelf, where a heart on the tiles would tell nothing new.
 */
type ShelfTileProps = { book: Book; hasHeart: boolean; onPress: () => void }

function ShelfTile({ book, hasHeart, onPress }: ShelfTileProps) {
  const { entry } = book
  // A book with a history entry tells how far it was read; one without tells its length in
  // minutes. The same entry decides whether the tile gets a badge, so an unread book has neither
  // progress nor bar.
  const line = entry ? historyProgressText(entry) : translate('st.min', { n: book.minutes })
  return (
    <Tile story={book} line={line} size={ICON_PX} onPress={onPress}>
      {book.isFavourite && hasHeart && (
        <span class={classes(styles.mark, styles.favourite)} role="img" aria-label={translate('st.fav')}>
          <HeartIcon />
        </span>
      )}
      {entry && <HistoryBadge entry={entry} />}
    </Tile>
  )
}

/**
 * A finished book gets a tick with a label for screen readers. One still being read gets a bar,
 * filled to its percentage: 40 becomes a width of 40%. The bar has no label of its own, as the
 * tile's line already tells the progress.
 */
const HistoryBadge = ({ entry }: { entry: HistoryEntry }) =>
  entry.done ? (
    <span class={classes(styles.mark, styles.done)} role="img" aria-label={translate('st.hist.done')}>
      <CheckIcon />
    </span>
  ) : (
    <span class={classes(controls.bar, styles.read)}>
      <i style={{ width: `${historyPercent(entry)}%` }} />
    </span>
  )
