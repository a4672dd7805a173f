/** The last answers of the service, kept for evenings without a network. */

import type { OwnStory, Story, StyleList } from '../../../../shared/stories/records'
import { safeGet, safeKeys, safeRemove, safeSet } from '../../../core/platform/storage'
import { ApiError, NetError } from '../../../core/request/errors'
import { currentLang } from '../../../core/text/catalogue'

const PREFIX = 'stories.c.'

/** The kept answer; whoever reads it names the type under which it was written. */
export function readCopy<Answer>(key: string): Answer | undefined {
  const text = safeGet(PREFIX + key)
  if (text === null) return undefined
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    return undefined
  }
}

export const writeCopy = (key: string, answer: unknown) => safeSet(PREFIX + key, JSON.stringify(answer))

/** No answer came, or the service is down: what was kept may stand in. */
export const isOutage = (error: unknown) =>
  error instanceof NetError || (error instanceof ApiError && error.status >= 500)

/** Counts the families on this device: an answer that comes after a change belongs to the one before. */
let families = 0

/** Hands an answer on, unless another family has come to this device since it was asked for. */
export async function forThisFamily<Answer>(job: Promise<Answer>, use: (answer: Answer) => void) {
  const family = families
  const answer = await job
  if (family === families) use(answer)
  return answer
}

/** Keeps what the job answers; in an outage the kept answer stands in for it. */
export async function withStoredCopy<Answer>(key: string, job: () => Promise<Answer>): Promise<Answer> {
  const family = families
  try {
    const answer = await job()
    if (family === families) writeCopy(key, answer)
    return answer
  } catch (error) {
    const copy = isOutage(error) ? readCopy<Answer>(key) : undefined
    if (copy === undefined) throw error
    return copy
  }
}

export const cachedStory = (id: string): Story | null => readCopy<Story>(`story.${id}`) ?? null
export const forgetCachedStory = (id: string) => safeRemove(`${PREFIX}story.${id}`)

/** A family's own story, when the kept list has its text. */
export function cachedOwnStory(id: string): OwnStory | undefined {
  const own = readCopy<OwnStory[]>('mine')
  if (!Array.isArray(own)) return undefined
  return own.find((story) => story.id === id && Boolean(story.segments?.length))
}

export function cachedStyles(lang: string = currentLang): StyleList | null {
  const styles = readCopy<StyleList>(`styles.${lang}`)
  return hasStyles(styles) ? styles : null
}

export const hasStyles = (list: StyleList | undefined): list is StyleList =>
  Array.isArray(list?.styles) && list.styles.length > 0

/** Forgets every kept answer, as another family's evening begins. */
export function clearStoryCache() {
  families++
  for (const key of safeKeys(PREFIX)) safeRemove(key)
}
