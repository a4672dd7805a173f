import type { LibraryStory } from '../../../../shared/stories/records'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { PlayIcon } from '../../../kit/icons'
import { BigStory } from '../browse/BigStory'
import { topicText } from '../content/aboutTexts'
import { kidAgeText } from '../content/kids'
import type { KidEntry } from './kids'
import styles from './ReadyStep.module.css'

/** "4 года", or "3–5 лет". */
export const agesText = (from: number, to: number): string =>
  (from === to ? '' : `${from}–`) + translatePlural('vac.age.years', to)

type ReadyStepProps = {
  kids: readonly KidEntry[]
  story: LibraryStory
  onPlay: () => void
  onEdit: () => void
  onAll: () => void
}

/** The shelf is filled; the first story of the family waits on it. */
export function ReadyStep({ kids, story, onPlay, onEdit, onAll }: ReadyStepProps) {
  return (
    <main class={styles.ready}>
      <div class={styles.top}>
        <span class={styles.kids}>{kidsText(kids)}</span>
        <button type="button" class={styles.edit} onClick={onEdit}>
          {translate('st.wel.edit')}
        </button>
      </div>
      <h1>{translate('st.wel.ready')}</h1>
      <p>{translate('st.wel.readyText')}</p>
      <BigStory
        id={story.id}
        pictures={story}
        title={story.title}
        line={translate('st.min', { n: story.minutes })}
        class={styles.story}
        onPress={onPlay}
      >
        <span class={classes(controls.badge, controls.sun, styles.today)}>{translate('st.today')}</span>
      </BigStory>
      {story.why && (
        <ul class={styles.why}>
          <li>{agesText(story.why.from, story.why.to)}</li>
          {story.why.topics.map((topic) => {
            const text = topicText(topic)
            return text && <li key={topic}>{text}</li>
          })}
        </ul>
      )}
      <div class={styles.foot}>
        <button type="button" class={controls.main} onClick={onPlay}>
          <PlayIcon />
          {translate('st.wel.read')}
        </button>
        <button type="button" class={controls.quiet} onClick={onAll}>
          {translate('st.wel.all')}
        </button>
      </div>
    </main>
  )
}

function kidsText(kids: readonly KidEntry[]): string {
  const [kid] = kids
  if (kids.length !== 1 || !kid) return translate('st.who.all')
  return [kid.name.trim(), kidAgeText(kid.born)].filter(Boolean).join(', ')
}
