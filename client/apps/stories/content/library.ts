/** The library of the day. */

import type { StoryLibrary } from '../../../../shared/stories/records'
import { localDayKey } from '../../../core/platform/localDay'
import { currentLang } from '../../../core/text/catalogue'
import { setupCdnChoice } from '../media/cdn'
import { libraryOf } from './answers'
import { forgetCopy, hasCopy, isOutage, readCopy } from './copies'
import { STORY_AGES } from './kids'
import { reportLangDemand } from './langDemand'
import { primaryStoryLang } from './langs'
import { storiesRead } from './reads'

export async function fetchLibrary(
  age: number,
  who?: string | null,
  lang: string = primaryStoryLang(),
): Promise<StoryLibrary> {
  const library = await askLibrary(age, who, lang)
  setupCdnChoice(library)
  const served = await orEnglish(library, lang, () => askLibrary(age, who, 'en'))
  void reportLangDemand(currentLang, served.lang ?? lang, served.fallback === true)
  return served
}

const libraryCopyKey = (lang: string, age: number, who?: string | null) => `lib.${lang}.${age}.${who ?? ''}`

async function askLibrary(age: number, who: string | null | undefined, lang: string): Promise<StoryLibrary> {
  const path = `/stories/library?lang=${encodeURIComponent(lang)}&age=${age}&day=${localDayKey()}${whoQuery(who)}`
  const key = libraryCopyKey(lang, age, who)
  try {
    const { answer, isKept } = await storiesRead(path, libraryOf, key)
    // A child is never that young again.
    if (!isKept && hasCopy(key)) for (const other of otherAges(age, who, lang)) forgetCopy(other)
    return answer
  } catch (error) {
    const kept = isOutage(error) ? readKeptLibrary(age, who, lang) : undefined
    if (!kept) throw error
    return kept
  }
}

/** The copies of the same library for other ages, the nearest first. */
const otherAges = (age: number, who: string | null | undefined, lang: string) =>
  STORY_AGES.filter((other) => other !== age)
    .sort((one, other) => Math.abs(one - age) - Math.abs(other - age))
    .map((other) => libraryCopyKey(lang, other, who))

/** On a child's birthday there is only the library of the year before. */
function readKeptLibrary(age: number, who: string | null | undefined, lang: string) {
  for (const key of [libraryCopyKey(lang, age, who), ...otherAges(age, who, lang)]) {
    const library = readCopy(key, libraryOf)
    if (library) return library
  }
}

/** A language without stories is served the English ones, and keeps its own play stories. */
async function orEnglish(
  library: StoryLibrary,
  lang: string,
  readEnglish: () => Promise<StoryLibrary>,
): Promise<StoryLibrary> {
  if (library.stories.length > 0 || lang === 'en') return { ...library, lang }
  const english = await readEnglish()
  const play = library.play?.length ? library.play : english.play
  return { ...english, ...(play && { play }), lang: 'en', fallback: true }
}

/** The last library of the day, for the first picture of an evening. */
export function cachedLibrary(
  age: number,
  lang: string = primaryStoryLang(),
  who?: string | null,
): StoryLibrary | null {
  const library = keptLibrary(age, lang, who)
  if (library) setupCdnChoice(library)
  return library
}

function keptLibrary(age: number, lang: string, who?: string | null): StoryLibrary | null {
  const own = readKeptLibrary(age, who, lang)
  if (own && (own.stories.length > 0 || lang === 'en')) return { ...own, lang }
  const english = readKeptLibrary(age, who, 'en')
  return english ? { ...english, lang: 'en', fallback: lang !== 'en' } : null
}

export const whoQuery = (who?: string | null) => (who ? `&who=${encodeURIComponent(who)}` : '')
