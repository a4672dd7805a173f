/** What the screens ask the stories service, and the kept answers that stand in for it. */

import type { AudioTrack, Story, StoryLanguage, StyleList } from '../../../../shared/stories/records'
import { localDayKey } from '../../../core/platform/localDay'
import { api } from '../../../core/request/api'
import { isNotFound } from '../../../core/request/errors'
import { getToken } from '../../../core/session/token'
import { currentLang } from '../../../core/text/catalogue'
import { audioFilePath } from '../media/addresses'
import { fetchFile } from '../media/fetchFile'
import { castOf, langsOf, marksOf, ownStoriesOf, type Reader, storyOf, stylesOf } from './answers'
import {
  cachedOwnStory,
  cachedStory,
  cachedStyles,
  forgetCachedStory,
  isOutage,
  type KeptOrNew,
  readAnswer,
  readCopy,
  whileFamilyStays,
  withStoredCopy,
  writeCopy,
} from './copies'
import { withRetry } from './retry'

/** A read that tries again, or answers with what was kept as soon as the service fails. */
export const storiesRead = <Answer>(
  path: string,
  read: Reader<Answer>,
  copyKey: string,
): Promise<KeptOrNew<Answer>> =>
  withRetry((timeoutMs) =>
    withStoredCopy(copyKey, read, async () =>
      readAnswer(await api(path, {}, { fresh: true, timeoutMs }), read),
    ),
  )

export const storiesGet = async <Answer>(path: string, read: Reader<Answer>, copyKey: string) =>
  (await storiesRead(path, read, copyKey)).answer

export const fetchMyStories = () => storiesGet('/stories', ownStoriesOf, 'mine')
export const fetchMarks = () => storiesGet('/stories/marks', marksOf, 'marks')
export const fetchCast = () => storiesGet('/stories/cast', castOf, 'cast')

/** A story by its id, without retries; in an outage the kept one. */
export async function fetchStory(id: string, timeoutMs?: number): Promise<Story> {
  const isHere = whileFamilyStays()
  try {
    const path = `/stories/${encodeURIComponent(id)}?day=${localDayKey()}`
    const story = readAnswer(await api(path, {}, { fresh: true, timeoutMs }), storyOf)
    if (!story.mine && isHere()) writeCopy(`story.${id}`, story)
    return story
  } catch (error) {
    if (isNotFound(error)) forgetCachedStory(id)
    const kept = isOutage(error) ? (cachedOwnStory(id) ?? cachedStory(id)) : null
    if (!kept) throw error
    return kept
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
    const path = `/stories/styles?lang=${encodeURIComponent(lang)}`
    const list = await storiesGet(path, stylesOf, `styles.${lang}`)
    return list.styles.length > 0 ? list : null
  } catch {
    return cachedStyles(lang)
  }
}

/** The languages that have stories; none when that can't be told. */
export async function fetchStoryLangs(): Promise<StoryLanguage[]> {
  try {
    return (await storiesGet('/stories/langs', langsOf, 'langs')).langs
  } catch {
    return readCopy('langs', langsOf)?.langs ?? []
  }
}
