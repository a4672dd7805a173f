/** The app's own pictures of what a story can be about. */

import type { StoryCase, StoryTopic } from '../content/vocabulary'

const files = import.meta.glob<string>('/assets/stories/{case,topic}-*.webp', {
  eager: true,
  query: '?url',
  import: 'default',
})
const picture = (name: string): string | undefined => files[`/assets/stories/${name}.webp`]

export const topicPicture = (topic: StoryTopic | 'classic'): string | undefined => picture(`topic-${topic}`)
/** The good end of an everyday worry. */
export const casePicture = (worry: StoryCase | (string & {})): string | undefined => picture(`case-${worry}`)

/** How far down the heart of a picture lies, in per cent: a low tile shows that part. */
export const heartOf = (about: string): number => HEARTS[about] ?? 55

const HEARTS: Record<string, number> = {
  adventure: 45,
  animals: 60,
  dino: 45,
  funny: 70,
  jobs: 45,
  magic: 62,
  princess: 70,
  space: 45,
  sport: 60,
  wheels: 60,
  world: 45,
  anger: 40,
  dark: 66,
  doctor: 40,
  kindergarten: 80,
  manners: 40,
  moving: 75,
  share: 30,
  sibling: 60,
  storm: 80,
}
