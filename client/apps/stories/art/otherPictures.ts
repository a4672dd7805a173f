/** The app's own pictures of drawing styles and toys, for the screens that come later than Home. */

import type { ArtStyle } from '../content/vocabulary'

const files = import.meta.glob<string>(['/assets/stories/styles/*.webp', '/assets/toys/*.webp'], {
  eager: true,
  query: '?url',
  import: 'default',
})

export const stylePicture = (style: ArtStyle | (string & {})): string | undefined =>
  files[`/assets/stories/styles/${style}.webp`]
export const toyPicture = (toy: string): string | undefined => files[`/assets/toys/${toy}.webp`]
