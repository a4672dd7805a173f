/** Choosing what stories are about: by pictures, or by words alone. */

import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { toggled } from '../../../kit/toggled'
import { heartOf, topicPicture } from '../art/pictures'
import { STORY_TOPICS, type StoryTopic } from '../content/vocabulary'
import { PickGrid, PickTile } from './picks'

/**
 * Built once when the module loads, so drawing the grid again only looks the pictures up.
 */
export const TOPIC_PICTURES: Readonly<Record<string, string | undefined>> = Object.fromEntries(
  STORY_TOPICS.map((topic) => [topic, topicPicture(topic)]),
)

type TopicsProps = { value: readonly StoryTopic[]; onChange: (topics: StoryTopic[]) => void }

/** The selection without the topic, or with it at the end. */
export const toggleTopic = toggled<StoryTopic>

/**
 * Holds no selection itself: a press hands a new list to `onChange`, and the tick moves only once
 * the caller passes that list back as `value`.
 */
export const TopicGrid = ({ value, onChange }: TopicsProps) => (
  <PickGrid isLow>
    {STORY_TOPICS.map((topic) => (
      <PickTile
        key={topic}
        picture={TOPIC_PICTURES[topic]}
        heart={heartOf(topic)}
        label={translate(`st.topic.${topic}`)}
        isChosen={value.includes(topic)}
        onPress={() => onChange(toggleTopic(value, topic))}
      />
    ))}
  </PickGrid>
)

/**
 * Works by the same contract as `TopicGrid`, so the two can share one selection. Chips keep the
 * order of `STORY_TOPICS`, whereas `value` follows the presses: with [a, b] chosen, pressing a
 * twice leaves [b, a].
 */
export const TopicChips = ({ value, onChange }: TopicsProps) => (
  <div class={controls.chips}>
    {STORY_TOPICS.map((topic) => (
      <button
        key={topic}
        type="button"
        class={controls.chip}
        aria-pressed={value.includes(topic)}
        onClick={() => onChange(toggleTopic(value, topic))}
      >
        {translate(`st.topic.${topic}`)}
      </button>
    ))}
  </div>
)
