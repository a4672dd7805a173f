/*
 * Shows the end of the first run: whom the stories are for, the first story, and buttons to play
 * it, to change the kids or to go on without it. The ASIDE query that Boat also uses picks one of
 * two layouts: a picture button with the title among the words, or a BigStory that has both. In
 * either one, the picture and the main button lead to the same onPlay.
 */
import type { LibraryStory } from '../../../../shared/stories/records'
import { isolated, translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { PlayIcon } from '../../../kit/icons'
import { useMediaQuery } from '../../../kit/mediaQuery'
import { usePageFocus } from '../../../kit/pageFocus'
import { Cover } from '../art/Cover'
import { BigStory } from '../browse/BigStory'
import { topicText } from '../content/aboutTexts'
import { ageBesideName, kidAgeText } from '../content/kids'
import { ASIDE } from './Boat'
import type { KidEntry } from './kids'
import styles from './ReadyStep.module.css'

const ICON_PX = 64

/** "4 года", or "3–5 лет". */
export function agesText(from: number, to: number): string {
  // Ages 4 to 4 need one number and no span.
  if (from === to) return translatePlural('vac.age.years', to)
  // The blanks of the span pattern are taken out: a pattern that gives "3 – 5" becomes "3–5".
  const n = translate('span', { a: from, b: to }).replace(/\s/g, '')
  // The upper end chooses the plural form, so 3 to 5 takes the form that belongs to 5, while n
  // carries the text of the whole span.
  return translatePlural('vac.age.years', to, { n })
}

type ReadyStepProps = {
  kids: readonly KidEntry[]
  story: LibraryStory
  onPlay: () => void
  onEdit: () => void
  onAll: () => void
}

/** The shelf is filled; the first story of the family waits on it. */
export function ReadyStep(props: ReadyStepProps) {
  const { kids, story, onPlay } = props
  // The query is asked in code, not left to the styles alone, because the two layouts hold
  // different elements and not the same ones in other places.
  const isAside = useMediaQuery(ASIDE)
  const heading = usePageFocus<HTMLHeadingElement>()
  const minutes = translate('st.min', { n: story.minutes })
  return (
    <main class={classes(styles.ready, isAside && styles.aside)}>
      {isAside && (
        <button type="button" class={styles.picture} aria-label={story.title} onClick={onPlay}>
          <Cover
            id={story.cover ?? story.id}
            art={story.art}
            anim={story.anim}
            warmHd={story.imgHd}
            size={ICON_PX}
            eager
          />
        </button>
      )}
      <div class={styles.top}>
        <span class={styles.kids}>{kidsText(kids)}</span>
        <button type="button" class={styles.edit} onClick={props.onEdit}>
          {translate('st.wel.edit')}
        </button>
      </div>
      <h1 ref={heading} tabIndex={-1}>
        {translate('st.wel.ready')}
      </h1>
      {isAside ? (
        <section class={styles.first}>
          <p class={controls.label}>{translate('st.wel.readyText')}</p>
          <h2 lang={story.lang} dir="auto">
            {story.title}
          </h2>
          <p>{minutes}</p>
          <Why story={story} />
        </section>
      ) : (
        <>
          <p>{translate('st.wel.readyText')}</p>
          <BigStory
            id={story.id}
            pictures={story}
            title={story.title}
            lang={story.lang}
            line={minutes}
            class={styles.story}
            onPress={onPlay}
          >
            <span class={classes(controls.badge, controls.sun, styles.today)}>{translate('st.today')}</span>
          </BigStory>
          <Why story={story} />
        </>
      )}
      <div class={styles.foot}>
        <button type="button" class={controls.main} onClick={onPlay}>
          <PlayIcon />
          {translate('st.wel.read')}
        </button>
        <button type="button" class={controls.quiet} onClick={props.onAll}>
          {translate('st.wel.all')}
        </button>
      </div>
    </main>
  )
}

/** What made this the story to begin with. */
function Why({ story: { why } }: { story: LibraryStory }) {
  // A story without a why gets no list at all, rather than an empty one.
  if (!why) return null
  return (
    <ul class={styles.why}>
      <li>{agesText(why.from, why.to)}</li>
      {why.topics.map((topic) => {
        // A topic for which there is no text adds no item, so the list may hold fewer topics than
        // the story names.
        const text = topicText(topic)
        return text && <li key={topic}>{text}</li>
      })}
    </ul>
  )
}

/**
 * Only a single kid is named. Two or more give the general text, and so does an empty array. A
 * single kid whose name is blank is shown by age alone.
 */
function kidsText(kids: readonly KidEntry[]): string {
  const [kid] = kids
  if (kids.length !== 1 || !kid) return translate('st.who.all')
  const name = kid.name.trim()
  return name
    ? translate('a11y.beside', { name: isolated(name), more: ageBesideName(kid.born) })
    : kidAgeText(kid.born)
}
