/** What the screens ask the stories service, and the kept answers that stand in for it. */

import type {
  AudioTrack,
  CastMember,
  OwnStory,
  Story,
  StoryLanguage,
  StoryLibrary,
  StoryMark,
  StoryWorld,
  StyleList,
  VoiceAskRecord,
} from '../../../../shared/stories/records'
import { api } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { getToken } from '../../../core/session/token'
import { currentLang } from '../../../core/text/catalogue'
import { setupCdnChoice } from './cdn'
import {
  cachedOwnStory,
  cachedStory,
  cachedStyles,
  forgetCachedStory,
  hasStyles,
  isOutage,
  readCopy,
  withStoredCopy,
  writeCopy,
} from './copies'
import { localDayKey } from './days'
import { fetchFile } from './fetchFile'
import { reportLangDemand } from './langDemand'
import { primaryStoryLang } from './langs'
import { libraryWithLists, storyWithLists } from './lists'
import { withRetry } from './retry'

export const isNotFound = (error: unknown) => error instanceof ApiError && error.status === 404

/** A read that tries again, or answers with what was kept as soon as the service fails. */
function storiesGet<Answer>(path: string, copyKey?: string): Promise<Answer> {
  return withRetry((timeoutMs) => {
    const ask = () => api<Answer>(path, {}, { fresh: true, timeoutMs })
    return copyKey === undefined ? ask() : withStoredCopy(copyKey, ask)
  })
}

const whoQuery = (who?: string | null) => (who ? `&who=${encodeURIComponent(who)}` : '')

// ---- The library of the day ----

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

// ---- What belongs to the family ----

export const fetchMyStories = (): Promise<OwnStory[]> => storiesGet('/stories', 'mine')
export const fetchMarks = (): Promise<StoryMark[]> => storiesGet('/stories/marks', 'marks')
export const fetchCast = (): Promise<CastMember[]> => storiesGet('/stories/cast', 'cast')

/** A request for somebody's voice; the token comes from a link that anyone can write. */
export const fetchVoiceAsk = async (token: string): Promise<VoiceAskRecord> =>
  storiesGet(`/stories/ask/${askSegment(token)}`)

/** `.` and `..` would leave the path even when they are encoded, so they name no request at all. */
export function askSegment(token: string): string {
  if (token === '' || token === '.' || token === '..') throw new ApiError(404, '')
  return encodeURIComponent(token)
}

// ---- One story and its voice ----

/** A story by its id, without retries; in an outage the kept one. */
export async function fetchStory(id: string, timeoutMs?: number): Promise<Story> {
  try {
    const path = `/stories/${encodeURIComponent(id)}?day=${localDayKey()}`
    const story = await api<Story>(path, {}, { fresh: true, timeoutMs })
    if (!story.mine) writeCopy(`story.${id}`, story)
    return storyWithLists(story)
  } catch (error) {
    if (isNotFound(error)) forgetCachedStory(id)
    const kept = isOutage(error) ? (cachedOwnStory(id) ?? cachedStory(id)) : null
    if (!kept) throw error
    return storyWithLists(kept)
  }
}

export const audioFilePath = (audioId: string) =>
  `/stories/audio/${encodeURIComponent(audioId)}/file?day=${localDayKey()}`

/** The narration as an object URL, which the caller revokes. */
export const fetchAudioFile = (audioId: AudioTrack['id'], signal?: AbortSignal): Promise<string> =>
  withRetry(async (timeoutMs) => {
    const file = await fetchFile(audioFilePath(audioId), { timeoutMs, signal, token: getToken() })
    return URL.createObjectURL(file)
  }, signal)

// ---- Lists that must never fail a screen ----

export async function fetchStyles(lang: string = currentLang): Promise<StyleList | null> {
  try {
    const styles = await storiesGet<StyleList>(
      `/stories/styles?lang=${encodeURIComponent(lang)}`,
      `styles.${lang}`,
    )
    return hasStyles(styles) ? styles : null
  } catch {
    return cachedStyles(lang)
  }
}

type LangsAnswer = { langs?: StoryLanguage[] }

export async function fetchStoryLangs(): Promise<StoryLanguage[]> {
  try {
    return langsOf(await storiesGet<LangsAnswer>('/stories/langs', 'langs'))
  } catch {
    return langsOf(readCopy<LangsAnswer>('langs'))
  }
}

const langsOf = (answer: LangsAnswer | undefined) => (Array.isArray(answer?.langs) ? answer.langs : [])
