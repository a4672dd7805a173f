/** Searching the library of the day, by words and by what a story is about. */

import { useEffect, useRef, useState } from 'preact/hooks'
import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusWithin } from '../../../kit/focus'
import { CloseIcon, SearchIcon } from '../../../kit/icons'
import { useInertBehind } from '../../../kit/inert'
import { useLatest } from '../../../kit/latest'
import { SMALL_PHONE, useMediaQuery } from '../../../kit/mediaQuery'
import { LongList } from '../browse/LongList'
import { listenerOf } from '../browse/listener'
import { StoryTile, tileSubtitle } from '../browse/StoryTile'
import tiles from '../browse/tiles.module.css'
import { topicText, worryText } from '../content/aboutTexts'
import { useReadingHistory } from '../content/history'
import type { SearchStart } from '../home/shelves'
import { FilterChips, FilterPanel, Ideas, type Panel } from './filters'
import { type Filters, type Labels, searchStories } from './find'
import { closeOnPull } from './pull'
import { readRecentSearches, saveRecentSearch } from './recent'
import styles from './Search.module.css'

const LONGEST_QUERY = 80
const ICON_PX = 44
const LABELS: Labels = { topic: topicText, worry: worryText }

/**
 * The object in initial is also the key under which a search is remembered, so the caller must
 * hand over the same one to come back to the finds and a new one to start afresh.
 */
export type SearchProps = {
  lib: StoryLibrary
  initial?: SearchStart
  onClose: () => void
  onPlay: (storyId: string) => void
}

type Wanted = { query: string; filters: Filters }

/** Each search as a story was opened from it: the way back from the story leads to its finds. */
const left = new WeakMap<SearchStart, Wanted>()
const FRESH: Wanted = { query: '', filters: { heroes: [] } }

/**
 * Query and filters are the whole of a search: the finds are worked out from them again on each
 * render, with no copy in state. The recent searches and the ideas show only while there is
 * neither a search nor an open panel.
 */
export default function Search({ lib, initial, onClose, onPlay }: SearchProps) {
  // Read once, on mount. Opening a story writes to the same map, and that must not change what
  // this mount started from.
  const [before] = useState(() => initial && left.get(initial))
  const [query, setQuery] = useState((before ?? FRESH).query)
  const [filters, setFilters] = useState((before ?? FRESH).filters)
  // A restored search shows its finds, not the panel it was first opened with.
  const [panel, setPanel] = useState<Panel | undefined>(before ? undefined : initial?.panel)
  const [recent, setRecent] = useState(readRecentSearches)
  const finished = useReadingHistory().flatMap((entry) => (entry.done ? entry.id : []))
  const listener = listenerOf(lib, onPlay, finished)

  const layer = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  // The effect below runs once, so a pull must ask for the current onClose when it happens, not
  // keep the one from the first render.
  const close = useLatest(onClose)
  useInertBehind(layer)
  useFocusWithin(layer)
  useEffect(() => {
    // An explicit focus wins: true focuses the field even beside a panel. Without one the field
    // takes focus unless a panel is to be open. On the way back from a story it is left alone.
    if (!before && (initial?.focus ?? !initial?.panel)) field.current?.focus()
    return layer.current ? closeOnPull(layer.current, () => close.current()) : undefined
  }, [])

  const hasFilter = filters.heroes.length > 0 || Boolean(filters.topic ?? filters.worry)
  const isSmall = useMediaQuery(SMALL_PHONE)
  const hasShortField = isSmall || document.documentElement.hasAttribute('data-text-big')
  // Blanks alone are no search, but a filter alone is: the theme wheels with an empty query lists
  // every story of that theme.
  const isSearching = query.trim() !== '' || hasFilter
  const finds = isSearching ? searchStories(lib, query, filters, listener.heard, LABELS) : []

  const open = (story: LibraryStory) => {
    // The words are kept as typed, together with the filters, before the story opens and this
    // screen may go.
    if (initial) left.set(initial, { query, filters })
    // Saving comes first, so that the list read next already has this query at its front, if it
    // was long enough to be kept.
    saveRecentSearch(query)
    setRecent(readRecentSearches())
    listener.open(story)
  }

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the cancel button and Escape do the same.
    <div
      ref={layer}
      class={styles.search}
      role="dialog"
      aria-modal="true"
      aria-label={translate('search.open')}
      tabIndex={-1}
      onClick={({ target }) => {
        // Only a press on the bare ground closes. A press on the cancel button or the field
        // bubbles up here too, but its target has no data-empty of its own.
        if (target instanceof HTMLElement && 'empty' in target.dataset) onClose()
      }}
      data-empty
    >
      <div class={styles.bar} data-empty>
        <label class={styles.field}>
          <SearchIcon />
          <input
            ref={field}
            type="search"
            value={query}
            maxLength={LONGEST_QUERY}
            enterKeyHint="search"
            placeholder={translate(hasShortField ? 'search.field' : 'st.search.placeholder')}
            aria-label={translate('st.search.placeholder')}
            onInput={({ currentTarget }) => {
              setQuery(currentTarget.value)
              // The first real character puts the panel away to make room for the finds; blanks
              // leave it open.
              if (currentTarget.value.trim()) setPanel(undefined)
            }}
            onKeyDown={(event) => {
              // The finds follow each keystroke, so Enter has nothing to send and only takes the
              // focus from the field.
              if (event.key === 'Enter') event.currentTarget.blur()
              if (event.key === 'Escape') onClose()
            }}
          />
          {query && (
            <button
              type="button"
              class={controls.bare}
              aria-label={translate('search.clear')}
              onClick={() => {
                setQuery('')
                // This button goes away with the text, and the focus would be lost with it.
                field.current?.focus()
              }}
            >
              <CloseIcon />
            </button>
          )}
        </label>
        <button type="button" class={styles.cancel} onClick={onClose}>
          {translate('act.cancel')}
        </button>
      </div>

      <FilterChips
        filters={filters}
        panel={panel}
        onPanel={setPanel}
        onChange={setFilters}
        onReset={() => {
          // Only the filters go; the words in the field stay and are still searched for.
          setFilters({ heroes: [] })
          setPanel(undefined)
        }}
      />

      <div class={styles.body} data-empty>
        {panel && (
          <FilterPanel
            stories={lib.stories}
            panel={panel}
            filters={filters}
            onChange={setFilters}
            onClose={() => setPanel(undefined)}
          />
        )}
        {isSearching && finds.length === 0 && (
          <div class={styles.none} role="status">
            <b>{translate('search.none')}</b>
            <p>{translate('st.search.hint')}</p>
          </div>
        )}
        {finds.length > 0 && (
          <LongList
            class={classes(tiles.grid, styles.finds)}
            data-empty
            about={JSON.stringify([query, filters])}
            items={finds}
            draw={(story) => (
              <StoryTile
                key={story.id}
                story={story}
                listener={{ ...listener, open }}
                line={tileSubtitle(story)}
                size={ICON_PX}
                hasProgress
              />
            )}
          />
        )}
        {!isSearching && !panel && (
          <>
            {recent.length > 0 && (
              <section class={styles.recent}>
                <h2 class={controls.label}>{translate('search.recent')}</h2>
                {recent.map((text) => (
                  <button key={text} type="button" onClick={() => setQuery(text)}>
                    {text}
                  </button>
                ))}
              </section>
            )}
            <p class={styles.hint}>{translate('st.search.hint')}</p>
            <Ideas stories={lib.stories} onPick={(pick) => setFilters({ ...filters, ...pick })} />
          </>
        )}
      </div>
    </div>
  )
}
