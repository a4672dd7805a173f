/** What stands below the story of today: ways to choose, and the shelves of the library. */

import type { ComponentChildren } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import type { CastMember, LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { joinNames, translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useMediaQuery } from '../../../kit/mediaQuery'
import { casePicture, topicPicture } from '../art/pictures'
import { cultureBucket, sortByCulture } from '../browse/culture'
import { type Listener, listenerOf } from '../browse/listener'
import { StoryTile, tileSubtitle } from '../browse/StoryTile'
import tiles from '../browse/tiles.module.css'
import { SHELF_TILES } from '../browse/useGrowingRow'
import { heroLabel } from '../content/kids'
import { STORY_CASES, STORY_TOPICS } from '../content/vocabulary'
import styles from './shelves.module.css'
import { TopicShelf } from './TopicShelf'
import { type TopicShelfRecord, topicShelves } from './topicShelves'

/** How a search begins: at one of its panels, or in the field. */
export type SearchStart = { panel?: 'theme' | 'worry'; focus?: boolean }

/** So many stories still stand in a grid; more of them in a row. */
const MOST_IN_GRID = 12
const FEWEST_CLASSICS = 2
/** At least what a window shows under the story of today. */
const FIRST_TILES = { phone: 4, tablet: 12 }
const TABLET = '(min-width: 700px)'
const ICON_PX = 36

type ShelvesProps = {
  lib: StoryLibrary
  /** Stories that stand above the shelves already. */
  hero?: LibraryStory
  continuedId?: string
  /** The kids whose stories are shown. */
  kids: readonly CastMember[]
  onPlay: (storyId: string) => void
  onLibrary: (shelf?: string) => void
  onSearch?: (start?: SearchStart) => void
}

export function Shelves({ lib, hero, continuedId, kids, onPlay, onLibrary, onSearch }: ShelvesProps) {
  const { stories, like } = lib
  const isFirst = useFirstPicture()
  const firstTiles = useMediaQuery(TABLET) ? FIRST_TILES.tablet : FIRST_TILES.phone
  const listener = listenerOf(lib, onPlay)
  const tile = (story: LibraryStory) => <BookTile key={story.id} story={story} listener={listener} />

  const others = shelfStories(lib, hero, continuedId)
  const shelf = others.slice(0, SHELF_TILES)
  const liked = (like?.ids ?? []).flatMap((id) => stories.find((story) => story.id === id) ?? [])
  const classics = sortByCulture(stories, cultureBucket(lib.lang))
  const otherClassics = classics.filter((story) => story !== hero)
  const classicsShelf = otherClassics.length < FEWEST_CLASSICS ? [] : otherClassics.slice(0, SHELF_TILES)
  const topics = topicShelves(
    stories,
    kids.map((kid) => kid.likes ?? []),
    [...shelf, ...(hero ? [hero] : []), ...classicsShelf],
  )

  return (
    <>
      {onSearch && stories.length > 0 && <BrowseCards stories={stories} onSearch={onSearch} />}
      {shelf.length > 0 && (
        <Shelf
          label={translate(lib.personal ? 'st.shelf.mine' : 'st.shelf')}
          total={others.length > SHELF_TILES ? stories.length : undefined}
          onAll={() => onLibrary()}
          isGrid={others.length <= MOST_IN_GRID}
        >
          {shelf.slice(0, isFirst ? firstTiles : SHELF_TILES).map(tile)}
        </Shelf>
      )}
      {!isFirst && like && liked.length > 0 && (
        <Shelf label={translate('st.shelf.like', { title: like.title })}>{liked.map(tile)}</Shelf>
      )}
      {!isFirst && classicsShelf.length > 0 && (
        <Shelf
          label={translate('st.shelf.classic')}
          total={otherClassics.length > classicsShelf.length ? classics.length : undefined}
          onAll={() => onLibrary('classic')}
        >
          {classicsShelf.map(tile)}
        </Shelf>
      )}
      {(isFirst ? [] : topics).map((record) => (
        <TopicShelf
          key={record.topic}
          shelf={record}
          fans={fansText(record, kids)}
          onAll={() => onLibrary(record.topic)}
          tile={(story, entrance) => (
            <BookTile key={story.id} story={story} listener={listener} entrance={entrance} />
          )}
        />
      ))}
    </>
  )
}

/** What the library shelf is left with when a story stands above it already. */
export const shelfStories = ({ stories }: StoryLibrary, hero?: LibraryStory, continuedId?: string) =>
  stories.filter((story) => story !== hero && story.id !== continuedId)

/** A letter of a Chinese, Japanese or Korean text is as wide as two others. */
const lettersWide = (text: string) =>
  text.length +
  (text.match(/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu)?.length ?? 0)

function BrowseCards(props: { stories: readonly LibraryStory[]; onSearch: (start: SearchStart) => void }) {
  const { stories, onSearch } = props
  const topics = new Set(stories.flatMap((story) => story.topics ?? [])).size || STORY_TOPICS.length
  const cases = new Set(stories.flatMap((story) => story.cases ?? [])).size || STORY_CASES.length
  const names = [translate('st.browse.themes'), translate('st.browse.worries')] as const
  return (
    <div class={styles.browse} style={{ '--letters': Math.max(...names.map(lettersWide)) }}>
      <BrowseCard
        picture={topicPicture('magic')}
        title={names[0]}
        line={translatePlural('st.browse.themesN', topics)}
        onPress={() => onSearch({ panel: 'theme', focus: false })}
      />
      <BrowseCard
        picture={casePicture('dark')}
        title={names[1]}
        line={translatePlural('st.browse.worriesN', cases)}
        onPress={() => onSearch({ panel: 'worry', focus: false })}
      />
    </div>
  )
}

type BrowseCardProps = { picture?: string; title: string; line: string; onPress: () => void }

const BrowseCard = ({ picture, title, line, onPress }: BrowseCardProps) => (
  <button type="button" class={styles.card} onClick={onPress}>
    <span class={classes(controls.cut, styles.picture)}>
      <img src={picture} alt="" decoding="async" draggable={false} />
    </span>
    <span class={styles.words}>
      <span class={styles.title}>{title}</span>
      <small>{line}</small>
    </span>
  </button>
)

type ShelfProps = {
  label: string
  /** How many stories there are in all, when this shelf doesn't hold them. */
  total?: number
  onAll?: () => void
  isGrid?: boolean
  children: ComponentChildren
}

export const Shelf = ({ label, total, onAll, isGrid, children }: ShelfProps) => (
  <section class={tiles.shelf}>
    <h2 class={controls.label}>
      {label}
      {total !== undefined && (
        <button type="button" onClick={onAll}>
          {translate('st.shelf.all', { n: total })}
        </button>
      )}
    </h2>
    {isGrid ? (
      <div class={tiles.filled}>
        <div class={tiles.grid}>{children}</div>
      </div>
    ) : (
      <div class={tiles.row}>{children}</div>
    )}
  </section>
)

type BookTileProps = {
  story: LibraryStory
  listener: Listener
  /** Which one it is of the tiles that have just joined a row. */
  entrance?: number
}

export const BookTile = ({ story, listener, entrance }: BookTileProps) => (
  <StoryTile
    story={story}
    listener={listener}
    line={tileSubtitle(story)}
    size={ICON_PX}
    entrance={entrance}
  />
)

/** Who likes a topic: the kids by name, or all of them. */
function fansText({ topic }: TopicShelfRecord, kids: readonly CastMember[]): string {
  const fans = kids.filter((kid) => kid.name && kid.likes?.includes(topic))
  if (kids.length > 1 && fans.length === kids.length) return translate('st.genre.all')
  return joinNames(fans.map(heroLabel))
}

let isDrawn = false

/** Holds only until the page has been drawn for the first time: what lies below the window can come after. */
function useFirstPicture(): boolean {
  const [isFirst, setFirst] = useState(!isDrawn)
  useEffect(() => {
    isDrawn = true
    setFirst(false)
  }, [])
  return isFirst
}
