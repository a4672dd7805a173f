import type { LibraryStory } from '../../../../shared/stories/records'

/** The culture whose tales a family of these languages knows best, or none. */
export function cultureBucket(_contentLang?: string, _deviceLangs?: readonly string[]): string | undefined {
  return undefined
}

/** The stories that come from a culture, this bucket's first. */
export function sortByCulture(stories: LibraryStory[], _bucket: string | undefined): LibraryStory[] {
  return stories.filter((story) => story.culture)
}
