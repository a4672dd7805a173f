/** Where a child plays and colours. */

import type { ComponentType } from 'preact'
import { useEffect, useMemo, useState } from 'preact/hooks'
import type { CastMember, Drawing, OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { ColorIcon } from '../../../kit/icons'
import { TabHead } from '../../../kit/TabHead'
import tab from '../../../kit/tab.module.css'
import { LongList } from '../browse/LongList'
import tiles from '../browse/tiles.module.css'
import { useGrowingRow } from '../browse/useGrowingRow'
import { prefetchColoringPage } from '../colouring/pages'
import type { ColoringProps } from '../colouring/props'
import { requestColoringReadiness } from '../colouring/readiness'
import { useReadingHistory } from '../content/history'
import { drawingPreviewUrl } from '../content/links'
import { ColoringTile } from './ColoringTile'
import { type ColoringEntry, coloringEntries } from './entries'
import styles from './Play.module.css'
import { ToysShelf, type ToysShelfProps } from './ToysShelf'

/** The colouring screen; `warm` loads it ahead of time. */
type ColoringScreen = ComponentType<ColoringProps> & { warm: () => Promise<void> }

export type PlayTabProps = {
  title: string
  inTopbar: boolean
  /** The toys shelf, while the family has a child that plays with them. */
  toys?: ToysShelfProps
  Coloring: ColoringScreen
  /**
   * Used for the pictures to colour, together with the library, the cast and the reading history.
   */
  own: OwnStory[]
  lib?: StoryLibrary
  cast: CastMember[]
  drawings: Drawing[]
  /** For which stories are chosen. */
  age: number
  /** Of the kids whose stories are shown, in full years. */
  ages: number[]
  /**
   * Called when the colouring screen has saved; the tab itself doesn't change `drawings`.
   */
  onDrawn: () => void
  onSettings: () => void
}

/**
 * Either the pages of a story, with more that may follow, or a saved drawing with an empty list of
 * pages.
 */
type Opened = Pick<ColoringProps, 'pages' | 'more' | 'drawing'>

export default function PlayTab(props: PlayTabProps) {
  const { title, inTopbar, toys, Coloring, own, lib, cast, drawings, age, onSettings } = props
  const history = useReadingHistory()
  // Worked out again only when one of its sources changes, and not when the screen opens or
  // closes.
  const entries = useMemo(
    () => coloringEntries({ own, lib, cast, history, age }),
    [own, lib, cast, history, age],
  )
  const [opened, setOpened] = useState<Opened>()
  // The screen counts as a nested level for going back, and its own close button gets the function
  // returned here and not the bare setter.
  const close = useNestedBack(opened !== undefined, () => setOpened(undefined))

  const hasPictures = entries.length > 0 || drawings.length > 0
  // The screen is loaded as soon as there is something to colour, ahead of the first press. The
  // dependency is a boolean, so a list that merely grows doesn't load it again.
  useEffect(() => {
    if (hasPictures) void quietly(Coloring.warm)
  }, [hasPictures, Coloring])

  // The shelves stand in a fixed order: toys, drawings, pictures to colour. The empty text needs
  // all three to be missing, so a toys shelf without tiles suppresses it too. The key of the
  // colouring screen is the drawing's id or the list of page sources, so opening something else
  // mounts a new screen and carries no state over.
  return (
    <main class={classes(tab.page, styles.play)}>
      <TabHead title={title} inTopbar={inTopbar} onSettings={onSettings} />
      {toys && <ToysShelf {...toys} />}
      {drawings.length > 0 && <Drawings drawings={drawings} onOpen={setOpened} />}
      {entries.length > 0 && (
        <Entries entries={entries} hasLabel={Boolean(toys) || drawings.length > 0} onOpen={setOpened} />
      )}
      {!toys && !hasPictures && (
        <div class={tab.empty}>
          <ColorIcon lit />
          <p>{translate('st.hist.empty')}</p>
        </div>
      )}
      {opened && (
        <Coloring
          key={opened.drawing?.id ?? JSON.stringify(opened.pages.map(({ src }) => src))}
          {...opened}
          age={age}
          ages={props.ages}
          onClose={close}
          onSaved={props.onDrawn}
        />
      )}
    </main>
  )
}

type OpenProps = { onOpen: (opened: Opened) => void }

function Drawings({ drawings, onOpen }: OpenProps & { drawings: Drawing[] }) {
  // Only the first `shown` drawings get a tile; scrolling the row is reported to the hook, which
  // decides how many that is.
  const row = useGrowingRow(drawings)
  return (
    <section class={tiles.shelf}>
      <h2 class={controls.label}>{translate('st.color.mine')}</h2>
      <div class={tiles.row} onScroll={row.onScroll}>
        {drawings.slice(0, row.shown).map((drawing) => (
          <ColoringTile
            key={drawing.id}
            id={drawing.id}
            title={drawing.title}
            thumb={drawingPreviewUrl(drawing)}
            isPaper
            onArrive={() => prefetchColoringPage(drawing.page)}
            onPress={() => onOpen({ pages: [], drawing })}
          />
        ))}
      </div>
    </section>
  )
}

/**
 * The heading is wanted only when toys or drawings stand above and the shelves have to be told
 * apart.
 */
type EntriesProps = OpenProps & { entries: ColoringEntry[]; hasLabel: boolean }

/**
 * Lives outside the component, so the list is given the same object again after the tab was left
 * and reopened.
 */
const place = { drawn: 0 }

/**
 * Every entry passes its first page's `thumb`, but the tile uses it only where there is no art, as
 * with a portrait. An entry without pages asks for no readiness when its tile arrives.
 */
const Entries = ({ entries, hasLabel, onOpen }: EntriesProps) => (
  <section class={tiles.shelf}>
    {hasLabel && <h2 class={controls.label}>{translate('st.color.open')}</h2>}
    <LongList
      class={tiles.grid}
      place={place}
      items={entries}
      draw={({ key, id, art, night, title, pages, more }) => (
        <ColoringTile
          key={key}
          id={id}
          title={title}
          art={art}
          thumb={pages[0]?.thumb}
          night={night}
          onArrive={() => pages[0] && requestColoringReadiness(pages[0].src)}
          onPress={() => {
            // The further pages are asked for on the press and not before, since a grid of tiles
            // would otherwise send a request for each. Entries without `more` open with their own
            // pages alone.
            const rest = more?.()
            // The screen may still be loading when this fails.
            void quietly(() => rest)
            // Opens at once with the pages at hand; the promise goes along, so the screen can add
            // the rest when it comes.
            onOpen({ pages, more: rest })
          }}
        />
      )}
    />
  </section>
)
