/** Three ways to narrow a search: the hero, the theme, the worry. */

import { useEffect, useRef } from 'preact/hooks'
import type { LibraryStory } from '../../../../shared/stories/records'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { FitText } from '../../../kit/FitText'
import { CheckIcon, CloseIcon, DownIcon } from '../../../kit/icons'
import { toggled } from '../../../kit/toggled'
import { casePicture, heartOf, topicPicture } from '../art/pictures'
import { PickGrid, PickTile } from '../browse/picks'
import tiles from '../browse/tiles.module.css'
import { TOPIC_PICTURES } from '../browse/topics'
import { topicText, worryText } from '../content/aboutTexts'
import { HERO_FILTERS, type HeroFilter, STORY_CASES, STORY_TOPICS } from '../content/vocabulary'
import styles from './filters.module.css'
import type { Filters } from './find'

/** Of a chip’s name, in px. */
const LABEL_MIN_PX = 10

export type Panel = 'hero' | 'theme' | 'worry'

/**
 * A Record over all of HeroFilter, so a new kind of hero doesn't compile until it has a text here.
 */
const HERO_LABELS: Record<HeroFilter, TextKey> = {
  girl: 'st.role.girl',
  boy: 'st.role.boy',
  animal: 'st.search.heroAnimal',
  all: 'st.search.heroAll',
}
export const searchHeroLabel = (hero: HeroFilter): string => translate(HERO_LABELS[hero])

/**
 * Nothing is kept here: onChange hands over a whole new Filters, and onPanel with undefined closes
 * the open panel.
 */
type ChipsProps = {
  filters: Filters
  panel?: Panel
  onPanel: (panel?: Panel) => void
  onChange: (filters: Filters) => void
  onReset: () => void
}

/**
 * Draws one chip for each way to narrow. Clearing a chip replaces its own field and copies the
 * others, so the other two choices stay. The reset button appears only when at least one is set,
 * and what it resets is up to the caller.
 */
export function FilterChips({ filters, panel, onPanel, onChange, onReset }: ChipsProps) {
  const { heroes, topic, worry } = filters
  const isAnySet = heroes.length > 0 || topic !== undefined || worry !== undefined
  const shared = (id: Panel) => ({
    isOpen: panel === id,
    isAnySet,
    // Pressing the chip of the open panel closes it; pressing another chip moves straight to its
    // panel.
    onToggle: () => onPanel(panel === id ? undefined : id),
  })
  return (
    <div class={styles.chips} data-empty data-same-size>
      <FilterChip
        {...shared('hero')}
        label={heroText(heroes)}
        isSet={heroes.length > 0}
        onClear={() => onChange({ ...filters, heroes: [] })}
      />
      <FilterChip
        {...shared('theme')}
        label={(topic && topicText(topic)) || translate('st.about.theme')}
        isSet={topic !== undefined}
        onClear={() => onChange({ ...filters, topic: undefined })}
      />
      <FilterChip
        {...shared('worry')}
        label={(worry && worryText(worry)) || translate('st.about.worry')}
        isSet={worry !== undefined}
        onClear={() => onChange({ ...filters, worry: undefined })}
      />
      {isAnySet && (
        <button type="button" class={styles.reset} onClick={onReset}>
          {translate('st.search.reset')}
        </button>
      )}
    </div>
  )
}

/**
 * No hero gives the plain name of the filter, one gives that hero's own name, and more give the
 * filter's name with their number, ending in 2 for girl and boy, so the chip stays short.
 */
function heroText(heroes: readonly HeroFilter[]): string {
  const [hero] = heroes
  if (!hero) return translate('st.search.hero')
  return heroes.length === 1 ? searchHeroLabel(hero) : `${translate('st.search.hero')} · ${heroes.length}`
}

type ChipProps = {
  label: string
  isSet: boolean
  /** The row has another shape then. */
  isAnySet: boolean
  isOpen: boolean
  onToggle: () => void
  onClear: () => void
}

/**
 * Without a choice the chip is a single button with an arrow, and its name goes through FitText,
 * whose key takes in isAnySet because the row's shape changes with it. With a choice the arrow
 * gives way to a cross, a second button beside the first, as a button may not hold another.
 */
function FilterChip({ label, isSet, isAnySet, isOpen, onToggle, onClear }: ChipProps) {
  const chip = useRef<HTMLSpanElement>(null)
  // A chosen chip is longer than its name was, and the cross at its end must stay in reach.
  useEffect(() => {
    // With nearest on both axes nothing moves when the chip is already in view. The label is among
    // the dependencies because going from one theme to another changes the width while isSet stays
    // true.
    if (isSet) chip.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [isSet, label])
  return (
    <span ref={chip} class={styles.filter} data-set={isSet ? '' : undefined}>
      <button
        type="button"
        class={classes(controls.chip, controls.onPage, styles.chip)}
        aria-expanded={isOpen}
        onClick={onToggle}
      >
        {isSet ? (
          <span>{label}</span>
        ) : (
          <FitText min={LABEL_MIN_PX} fitKey={`${label} ${isAnySet}`}>
            {label}
          </FitText>
        )}
        {!isSet && <DownIcon />}
      </button>
      {isSet && (
        <button
          type="button"
          class={classes(controls.bare, styles.clear)}
          aria-label={translate('search.clear')}
          onClick={onClear}
        >
          <CloseIcon />
        </button>
      )}
    </span>
  )
}

type PanelProps = {
  stories: readonly LibraryStory[]
  panel: Panel
  filters: Filters
  onChange: (filters: Filters) => void
  onClose: () => void
}

/**
 * Shows the choices of one panel. Heroes can be combined, so their panel stays open through
 * several presses; a theme or a worry is a single choice, and the panel closes with it.
 */
export function FilterPanel({ stories, panel, filters, onChange, onClose }: PanelProps) {
  if (panel === 'hero') return <HeroPanel filters={filters} onChange={onChange} />
  // Spreads the change over the current filters, so a key set to undefined clears that filter
  // while an absent key leaves it alone.
  const choose = (change: Partial<Filters>) => {
    onChange({ ...filters, ...change })
    onClose()
  }

  if (panel === 'worry') {
    // A second press on the chosen worry takes it back: with dark chosen, dark gives undefined and
    // another worry replaces it.
    const pick = (worry: string) => choose({ worry: worry === filters.worry ? undefined : worry })
    return <Worries stories={stories} chosen={filters.worry} onPick={pick} />
  }

  // The same rule for topics, where classic shares the one topic slot: choosing it replaces
  // wheels, and the other way round. Its tile is drawn only when some story has a culture, as no
  // other story would pass that filter.
  const pick = (topic: string) => choose({ topic: topic === filters.topic ? undefined : topic })
  return (
    <PickGrid isLow>
      {stories.some(({ culture }) => culture) && (
        <PickTile
          picture={topicPicture('classic')}
          label={translate('st.shelf.classic')}
          isChosen={filters.topic === 'classic'}
          onPress={() => pick('classic')}
        />
      )}
      {offeredTopics(stories).map((topic) => (
        <PickTile
          key={topic}
          picture={TOPIC_PICTURES[topic]}
          heart={heartOf(topic)}
          label={translate(`st.topic.${topic}`)}
          isChosen={topic === filters.topic}
          onPress={() => pick(topic)}
        />
      ))}
    </PickGrid>
  )
}

/**
 * Serves both the panel and the ideas; the ideas leave out chosen, so no tile is marked there.
 */
type WorriesProps = { stories: readonly LibraryStory[]; chosen?: string; onPick: (worry: string) => void }

const Worries = ({ stories, chosen, onPick }: WorriesProps) => (
  <PickGrid>
    {offered(STORY_CASES, stories, ({ cases }) => cases).map((worry) => (
      <PickTile
        key={worry}
        picture={casePicture(worry)}
        heart={heartOf(worry)}
        label={translate(`st.case.${worry}`)}
        isChosen={worry === chosen}
        onPress={() => onPick(worry)}
      />
    ))}
  </PickGrid>
)

type IdeasProps = { stories: readonly LibraryStory[]; onPick: (filters: Partial<Filters>) => void }

/** What to look for, while nobody has said it: every topic and worry by its picture. */
export const Ideas = ({ stories, onPick }: IdeasProps) => (
  <>
    <section class={styles.ideas}>
      <h2 class={controls.label}>{translate('st.browse.themes')}</h2>
      <div class={classes(tiles.row, styles.topics)}>
        {offeredTopics(stories).map((topic) => (
          <button key={topic} type="button" class={tiles.tile} onClick={() => onPick({ topic })}>
            <span class={classes(controls.cut, tiles.cut)}>
              <img
                style={{ objectPosition: `50% ${heartOf(topic)}%` }}
                src={TOPIC_PICTURES[topic]}
                alt=""
                loading="lazy"
                decoding="async"
                draggable={false}
              />
            </span>
            <span class={classes(controls.storyTitle, tiles.title)}>{translate(`st.topic.${topic}`)}</span>
          </button>
        ))}
      </div>
    </section>
    <section class={styles.ideas}>
      <h2 class={controls.label}>{translate('st.browse.worries')}</h2>
      <Worries stories={stories} onPick={(worry) => onPick({ worry })} />
    </section>
  </>
)

const offeredTopics = (stories: readonly LibraryStory[]) =>
  offered(STORY_TOPICS, stories, ({ topics }) => topics)

/** What some story is about; everything, when no story tells. */
function offered<Key extends string>(
  keys: readonly Key[],
  stories: readonly LibraryStory[],
  keysOf: (story: LibraryStory) => readonly string[] | undefined,
): readonly Key[] {
  // The result keeps the order of the keys, not of the stories. With wheels as the only topic in
  // the library, only wheels is offered; with no topics at all the set is empty and every key is
  // offered, rather than nothing.
  const used = new Set(stories.flatMap((story) => keysOf(story) ?? []))
  return used.size > 0 ? keys.filter((key) => used.has(key)) : keys
}

/**
 * Several can be pressed at once: a story passes the search when its hero is among them, so each
 * one added can only widen the finds. With none pressed the hero isn't looked at.
 */
function HeroPanel({ filters, onChange }: Pick<PanelProps, 'filters' | 'onChange'>) {
  const { heroes } = filters
  return (
    <section class={classes(controls.chips, styles.heroes)}>
      <h2 class={controls.label}>{translate('st.search.hero')}</h2>
      {HERO_FILTERS.map((hero) => (
        <button
          key={hero}
          type="button"
          class={classes(controls.chip, controls.onPage)}
          aria-pressed={heroes.includes(hero)}
          onClick={() => onChange({ ...filters, heroes: toggled(heroes, hero) })}
        >
          {heroes.includes(hero) && <CheckIcon />}
          {searchHeroLabel(hero)}
        </button>
      ))}
    </section>
  )
}
