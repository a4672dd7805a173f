/** The app's own pictures, by what they show. */

import type { ArtStyle, StoryCase, StoryTopic } from '../content/vocabulary'

const files = import.meta.glob<string>('/assets/**/*.webp', { eager: true, query: '?url', import: 'default' })

const picture = (name: string): string | undefined => files[`/assets/${name}.webp`]

export const topicPicture = (topic: StoryTopic): string | undefined => picture(`stories/topic-${topic}`)
/** The good end of an everyday worry. */
export const casePicture = (worry: StoryCase | string): string | undefined => picture(`stories/case-${worry}`)
export const stylePicture = (style: ArtStyle | string): string | undefined =>
  picture(`stories/styles/${style}`)
export const toyPicture = (toy: string): string | undefined => picture(`toys/${toy}`)
export const welcomePicture = (isWide: boolean): string | undefined =>
  picture(isWide ? 'stories/welcome-wide' : 'stories/welcome')
