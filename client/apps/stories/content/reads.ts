/** What the screens ask the stories service, and the kept answers that stand in for it. */

import type {
  AudioTrack,
  CastMember,
  OwnStory,
  Story,
  StoryLanguage,
  StoryMark,
  StyleList,
} from '../../../../shared/stories/records'
import { localDayKey } from '../../../core/platform/localDay'
import { api } from '../../../core/request/api'
import { isNotFound } from '../../../core/request/errors'
import { getToken } from '../../../core/session/token'
import { currentLang } from '../../../core/text/catalogue'
import { audioFilePath } from '../media/addresses'
import { fetchFile } from '../media/fetchFile'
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
import { storyWithLists } from './lists'
import { withRetry } from './retry'

/** A read that tries again, or answers with what was kept as soon as the service fails. */
export function storiesGet<Answer>(path: string, copyKey?: string): Promise<Answer> {
  return withRetry((timeoutMs) => {
    const ask = () => api<Answer>(path, {}, { fresh: true, timeoutMs })
    return copyKey === undefined ? ask() : withStoredCopy(copyKey, ask)
  })
}

export const fetchMyStories = (): Promise<OwnStory[]> => storiesGet('/stories', 'mine')
export const fetchMarks = (): Promise<StoryMark[]> => storiesGet('/stories/marks', 'marks')
export const fetchCast = (): Promise<CastMember[]> => storiesGet('/stories/cast', 'cast')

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

/** The narration as an object URL, which the caller revokes. */
export const fetchAudioFile = (audioId: AudioTrack['id'], signal?: AbortSignal): Promise<string> =>
  withRetry(async (timeoutMs) => {
    const file = await fetchFile(audioFilePath(audioId), { timeoutMs, signal, token: getToken() })
    return URL.createObjectURL(file)
  }, signal)

/** None when there is no list to choose from; a failure is no reason to fail a screen. */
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

/** The languages that have stories; none when that can't be told. */
export async function fetchStoryLangs(): Promise<StoryLanguage[]> {
  try {
    return langsOf(await storiesGet<LangsAnswer>('/stories/langs', 'langs'))
  } catch {
    return langsOf(readCopy<LangsAnswer>('langs'))
  }
}

const langsOf = (answer: LangsAnswer | undefined) => (Array.isArray(answer?.langs) ? answer.langs : [])
