/** The first screen of an evening: the story of today, and the shelves below it. */

import type { ComponentChildren } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import type { CastMember, OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { isRecent, WEEK_MS } from '../../../core/platform/spans'
import { useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import { useMediaQuery, WIDE_LANDSCAPE } from '../../../kit/mediaQuery'
import { useOnline } from '../../../kit/online'
import { TabHead } from '../../../kit/TabHead'
import { prefetchCovers, tilePictures } from '../art/loaded'
import { type ReadStory, readStories } from '../browse/knownStory'
import { useBookVersions } from '../content/bookVersions'
import { heardIds, serialStory } from '../content/heard'
import { isInProgress, useReadingHistory } from '../content/history'
import { resolveAlias } from '../content/tales'
import { HeroBlock } from './HeroBlock'
import styles from './Home.module.css'
import { heroItem, heroStory, pickHero, playedId } from './hero'
import { KidChip } from './KidChip'
import { OfflineShelf } from './OfflineShelf'
import { PullToSearch } from './PullToSearch'
import { type SearchStart, Shelves, shelfStories } from './shelves'
import { GhostShelves, GhostSky, GhostWishes, RetrySky, useSkeleton } from './skeleton'

/** A story that was left longer ago is not offered to continue. */
const CONTINUED_FOR_MS = WEEK_MS
/**
 * How many shelf tiles get their covers fetched while the skeleton is up.
 */
const FIRST_TILES = 3

export type HomeProps = {
  own: OwnStory[]
  /**
   * Without it Home shows the skeleton or, once that is gone, the way to try again.
   */
  lib?: StoryLibrary
  child?: CastMember
  kids: CastMember[]
  /** The kid whose stories are shown; none for all kids. */
  who: string | null
  years: number
  failed: boolean
  inTopbar: boolean
  invite?: ComponentChildren
  onPlay: (storyId: string) => void
  onCompose: (continuedId?: string) => void
  /** None for the whole library, `classic` or a topic. */
  onLibrary: (shelf?: string) => void
  onSearch?: (start?: SearchStart) => void
  onSettings: () => void
  onRetry: () => void
  onPickWho: () => void
  onAge: () => void
}

export function Home(props: HomeProps) {
  const { own, lib, child, kids, who, failed, inTopbar, onPlay, onCompose, onSearch, onSettings } = props
  // Kept from the first render, so a story that is just within the week stays on offer while Home
  // is open and doesn't drop out at a later render.
  const [openedAt] = useState(() => Date.now())
  const isOnline = useOnline()
  const isWide = useMediaQuery(WIDE_LANDSCAPE)
  const versions = useBookVersions()
  const history = useReadingHistory()
  const sequelTo = useStore(serialStory)

  // A story may have been heard under an alias; once resolved, the ids can be compared with those
  // in the library.
  const heard = heardIds().map((id) => resolveAlias(lib, id))
  const hero = pickHero(own, lib, sequelTo, Date.now(), heard)
  const left = history.filter(
    (entry) => isInProgress(entry) && isRecent(entry.at, CONTINUED_FOR_MS, openedAt),
  )
  const halfRead = readStories(left, { own, lib, versions })
  const top = hero && heroStory(hero)
  // A half-read story belongs to the hero when either its own id or its `today` id is the hero's.
  const isTop = ({ today, story }: ReadStory) => today === top?.id || story.id === top?.id
  const place = halfRead.find(isTop)
  // The first half-read story that isn't the hero's. The hero's own only lends its progress
  // through `place`, so no story is offered in both spots.
  const continued = halfRead.find((read) => !isTop(read))

  // The skeleton waits for this function, but not without limit: in the test of slow covers the
  // page appears between 1 and 1.5 seconds after the library came.
  const skeleton = useSkeleton(Boolean(lib), failed, async () => {
    if (!lib) return
    // Takes the same hero and continued story as Shelves below. With others, the covers fetched
    // here could belong to tiles that don't come first.
    const first = shelfStories(lib, heroItem(hero), continued?.story.id).slice(0, FIRST_TILES)
    // The hero and the tiles load side by side, so the wait is as long as the slowest of them and
    // not their sum.
    await Promise.all([prefetchCovers([top?.art], top?.mine), prefetchCovers(first.flatMap(tilePictures))])
  })
  useAudioAhead(playedId(hero), own)

  // False while online, which draws nothing. Otherwise `isWide` puts it in one of two spots: above
  // the page, or in the column of the shelves.
  const offline = !isOnline && <OfflineShelf onPlay={onPlay} />
  return (
    <main class={styles.home} data-settled={skeleton.hasSettled ? '' : undefined}>
      {onSearch && <PullToSearch onSearch={() => onSearch({ focus: true })} />}
      <TabHead title={translate('sat.stories')} inTopbar={inTopbar} onSettings={onSettings}>
        <KidChip
          kids={kids}
          child={child}
          who={who}
          years={props.years}
          onAge={props.onAge}
          onPick={props.onPickWho}
        />
      </TabHead>
      {!isWide && props.invite}
      {lib?.fallback && (
        <p class={styles.notice} role="status">
          {translate('st.lang.fallback')}
          <button type="button" onClick={onSettings}>
            {translate('st.lang.change')}
          </button>
        </p>
      )}
      {!isWide && offline}
      <div class={styles.page}>
        <div class={styles.hero}>
          {skeleton.isShown && (
            <>
              <GhostSky />
              <GhostWishes />
            </>
          )}
          {!skeleton.isShown && !lib && <RetrySky onRetry={props.onRetry} />}
          {!skeleton.isShown && lib && (
            <HeroBlock
              hero={hero}
              child={child}
              place={place}
              continued={continued}
              onPlay={onPlay}
              onCompose={onCompose}
              onSearch={onSearch}
            />
          )}
        </div>
        <div class={styles.shelves}>
          {isWide && props.invite}
          {isWide && offline}
          {skeleton.isShown && <GhostShelves />}
          {!skeleton.isShown && lib && (
            <Shelves
              lib={lib}
              hero={heroItem(hero)}
              continuedId={continued?.story.id}
              kids={who ? kids.filter((kid) => kid.id === who) : kids}
              onPlay={onPlay}
              onLibrary={props.onLibrary}
              onSearch={onSearch}
            />
          )}
        </div>
      </div>
    </main>
  )
}

/** Has the voice of tonight's story at hand before anyone presses play. */
function useAudioAhead(storyId: string | undefined, own: OwnStory[]) {
  // Runs again only when the id changes; a new `own` array with the same id starts no second
  // fetch.
  useEffect(() => {
    if (!storyId || !isNative()) return
    void quietly(async () => {
      // Imported on demand, so the module is asked for only on a native platform and only when
      // there is a story to play.
      const { fetchAudioAhead } = await import('./audioAhead')
      // For a library story the search in `own` finds nothing, and the second argument is
      // undefined.
      await fetchAudioAhead(
        storyId,
        own.find(({ id }) => id === storyId),
      )
    })
  }, [storyId])
}
