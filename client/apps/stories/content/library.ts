/** The library of the day, and the worlds its stories happen in. */

import type { StoryLibrary, StoryWorld } from '../../../../shared/stories/records'
import { localDayKey } from '../../../core/platform/localDay'
import { currentLang } from '../../../core/text/catalogue'
import { setupCdnChoice } from '../media/cdn'
import { readCopy } from './copies'
import { reportLangDemand } from './langDemand'
import { primaryStoryLang } from './langs'
import { libraryWithLists } from './lists'
import { storiesGet } from './reads'

export async function fetchLibrary(
  age: number,
  who?: string | null,
  lang: string = primaryStoryLang(),
): Promise<StoryLibrary> {
  const library = await readLibrary(age, who, lang)
  setupCdnChoice(library)
  const served = await orEnglish(library, lang, () => readLibrary(age, who, 'en'))
  void reportLangDemand(currentLang, served.lang ?? lang, served.fallback === true)
  return served
}

const libraryCopyKey = (lang: string, age: number, who?: string | null) => `lib.${lang}.${age}.${who ?? ''}`

async function readLibrary(age: number, who: string | null | undefined, lang: string): Promise<StoryLibrary> {
  const path = `/stories/library?lang=${encodeURIComponent(lang)}&age=${age}&day=${localDayKey()}${whoQuery(who)}`
  return libraryWithLists(await storiesGet<StoryLibrary>(path, libraryCopyKey(lang, age, who)))
}

function readKeptLibrary(
  age: number,
  who: string | null | undefined,
  lang: string,
): StoryLibrary | undefined {
  const copy = readCopy<StoryLibrary>(libraryCopyKey(lang, age, who))
  return copy && libraryWithLists(copy)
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

export const fetchWorld = (
  id: string,
  age: number,
  who?: string | null,
  lang: string = primaryStoryLang(),
): Promise<StoryWorld> =>
  storiesGet(
    `/stories/worlds/${encodeURIComponent(id)}?lang=${encodeURIComponent(lang)}&age=${age}&day=${localDayKey()}${whoQuery(who)}`,
    `world.${lang}.${id}`,
  )

const whoQuery = (who?: string | null) => (who ? `&who=${encodeURIComponent(who)}` : '')
