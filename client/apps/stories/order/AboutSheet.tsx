import { translate } from '../../../core/text/catalogue'
import { Sheet } from '../../../kit/Sheet'
import { casePicture, heartOf, topicPicture } from '../art/pictures'
import { PickGrid, PickTile } from '../browse/picks'
import {
  ageBand,
  CASE_AGE_BANDS,
  STORY_CASES,
  STORY_TOPICS,
  type StoryCase,
  type StoryTopic,
  TOPIC_AGE_BANDS,
} from '../content/vocabulary'
import styles from './AboutSheet.module.css'

type Kind = 'theme' | 'worry'
type IdeaEntry = { k: StoryTopic | StoryCase; label: string; art?: string }

type AboutSheetProps = {
  kind: Kind
  /** Of the child, in years. */
  age: number
  /** The label that is chosen now, or nothing. */
  value: string
  /** Gets a label, or nothing when the chosen one was pressed. */
  onPick: (label: string) => void
  onClose: () => void
}

/** What a story can be about, or help with, as pictures. */
export const AboutSheet = ({ kind, age, value, onPick, onClose }: AboutSheetProps) => (
  <Sheet title={translate(`st.about.${kind}`)} tall="phone" wide onClose={onClose}>
    <div class={styles.ideas}>
      <PickGrid isLow={kind === 'theme'}>
        {ideaChoices(kind, age).map(({ k, label, art }) => (
          <PickTile
            key={k}
            picture={art}
            heart={heartOf(k)}
            label={label}
            isChosen={label === value}
            onPress={() => onPick(label === value ? '' : label)}
          />
        ))}
      </PickGrid>
    </div>
  </Sheet>
)

/** What suits a child of this age. */
export function ideaChoices(kind: Kind, age: number): IdeaEntry[] {
  const band = ageBand(age)
  return kind === 'theme'
    ? STORY_TOPICS.filter((topic) => TOPIC_AGE_BANDS[topic].includes(band)).map(topicEntry)
    : STORY_CASES.filter((worry) => CASE_AGE_BANDS[worry].includes(band)).map(worryEntry)
}

/** The idea that a label stands for, at any age. */
export const ideaOf = (kind: Kind, label: string): IdeaEntry | undefined =>
  (kind === 'theme' ? STORY_TOPICS.map(topicEntry) : STORY_CASES.map(worryEntry)).find(
    (entry) => entry.label === label,
  )

const topicEntry = (k: StoryTopic): IdeaEntry => ({
  k,
  label: translate(`st.topic.${k}`),
  art: topicPicture(k),
})
const worryEntry = (k: StoryCase): IdeaEntry => ({
  k,
  label: translate(`st.case.${k}`),
  art: casePicture(k),
})
