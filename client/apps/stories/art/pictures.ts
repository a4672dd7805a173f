/** The app's own pictures of what a story can be about. */

import type { StoryCase, StoryTopic } from '../content/vocabulary'

const files = import.meta.glob<string>('/assets/stories/{case,topic}-*.webp', {
  eager: true,
  query: '?url',
  import: 'default',
})
const picture = (name: string): string | undefined => files[`/assets/stories/${name}.webp`]

export const topicPicture = (topic: StoryTopic): string | undefined => picture(`topic-${topic}`)
/** The good end of an everyday worry. */
export const casePicture = (worry: StoryCase | (string & {})): string | undefined => picture(`case-${worry}`)
