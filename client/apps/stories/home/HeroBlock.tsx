/** What to read now: the half-read story, the story of today, and the way to a story of one's own. */

import type { CastMember, LibraryStory, OwnStory } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { FitText } from '../../../kit/FitText'
import { SearchIcon, WandIcon } from '../../../kit/icons'
import { BigStory } from '../browse/BigStory'
import { Facts } from '../browse/Facts'
import type { ReadStory } from '../browse/knownStory'
import { StoryRow } from '../browse/StoryRow'
import { historyPercent, historyProgressText } from '../content/history'
import styles from './HeroBlock.module.css'
import { type Hero, heroStory, playedId } from './hero'
import type { SearchStart } from './shelves'

type HeroBlockProps = {
  hero?: Hero
  child?: CastMember
  /** Where the hero's own story was left. */
  place?: ReadStory
  /** Another story that was left in the middle. */
  continued?: ReadStory
  onPlay: (storyId: string) => void
  /**
   * Called without an id by the two invitations, and with the id of the hero's story when that one
   * has nothing to play.
   */
  onCompose: (continuedId?: string) => void
  /**
   * When it is left out, the search button is not drawn.
   */
  onSearch?: (start?: SearchStart) => void
}

export function HeroBlock(props: HeroBlockProps) {
  const { hero, child, place, continued, onPlay, onCompose, onSearch } = props
  // No story for today: one big invitation to compose stands in for the whole block, so neither
  // `place` nor `continued` nor the search button is drawn.
  if (!hero) {
    return (
      <BigStory
        class={styles.hero}
        id="first"
        pictures={{}}
        isLeading
        mine
        title={translate('st.first')}
        line={composeLine(child)}
        isWish
        onPress={() => onCompose()}
      />
    )
  }

  // Spread into BigStory before the other props, so that those win: the card's own line gives way
  // to the reading progress when `place` is set.
  const card = heroCard(hero)
  // Decides what a press does: with an id it plays, without one it goes to composing, with the
  // hero's story as the one to continue.
  const played = playedId(hero)
  return (
    <>
      {continued && (
        <div class={styles.continue}>
          <ContinueCard read={continued} onPlay={onPlay} />
        </div>
      )}
      <h2 class={classes(controls.label, styles.today)}>{translate('st.today')}</h2>
      <BigStory
        {...card}
        class={styles.hero}
        isLeading
        id={heroStory(hero).id}
        line={place ? placeText(place) : card.line}
        percent={place && historyPercent(place.entry)}
        onPress={() => (played ? onPlay(played) : onCompose(heroStory(hero).id))}
      />
      <div class={styles.wishes}>
        <button
          type="button"
          class={classes(controls.patch, controls.peach, styles.compose)}
          onClick={() => onCompose()}
        >
          <WandIcon />
          <span>
            <FitText min={12} class={styles.title}>
              {translate('st.compose')}
            </FitText>
            <FitText min={10} class={styles.line}>
              {composeLine(child)}
            </FitText>
          </span>
        </button>
        {onSearch && (
          <button
            type="button"
            class={styles.search}
            aria-label={translate('search.open')}
            onClick={() => onSearch({ focus: true })}
          >
            <SearchIcon />
            <span>{translate('search.field')}</span>
          </button>
        )}
      </div>
    </>
  )
}

/**
 * An empty name counts as none, just as a missing child does.
 */
const composeLine = (child?: CastMember) =>
  child?.name ? translate('st.compose.hero', { name: child.name }) : translate('st.compose.child')

/**
 * Turns each kind of hero into props for BigStory. A new kind needs its case here: without one the
 * result is undefined, and reading `card.line` fails.
 */
function heroCard(hero: Hero) {
  switch (hero.kind) {
    case 'day':
      return libraryCard(hero.item, translate('st.today.day', { n: hero.item.minutes }))
    case 'series': {
      // With `hero.n` at 3 and eight parts, the text gets n = 3 and total = 8; a missing series
      // gives a total of 0.
      const total = hero.item.series?.parts.length ?? 0
      return libraryCard(hero.item, translate('st.today.series', { n: hero.n, total }))
    }
    case 'own':
      return ownCard(hero.story, translate('st.today.own', { n: hero.story.minutes }))
    case 'next':
      return { ...ownCard(hero.story, translate('st.today.next', { n: hero.n })), isWish: true }
  }
}

const libraryCard = (item: LibraryStory, line: string) => ({
  pictures: item,
  title: item.title,
  lang: item.lang,
  line,
})

/**
 * `cover` has to come after the spread: there it blanks the cover of the story, while the other
 * fields still reach the picture.
 */
const ownCard = (story: OwnStory, line: string) => ({
  pictures: { ...story, cover: undefined },
  mine: true,
  title: story.title,
  lang: story.lang,
  line,
})

const placeText = ({ entry }: ReadStory) => `${translate('st.own.continue')} · ${historyProgressText(entry)}`

/**
 * A press passes the id of the story that was found, not that of the history entry, which may be
 * an alias of it.
 */
const ContinueCard = ({ read, onPlay }: { read: ReadStory; onPlay: (storyId: string) => void }) => (
  <StoryRow story={read.story} above={<Facts text={placeText(read)} />} onPress={() => onPlay(read.story.id)}>
    <span class={controls.bar}>
      <i style={{ width: `${historyPercent(read.entry)}%` }} />
    </span>
  </StoryRow>
)
