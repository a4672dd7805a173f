/** The last answers of the service, kept for evenings without a network. */

import type { CastMember, OwnStory, Story, StyleList } from '../../../../shared/stories/records'
import { parseJson } from '../../../core/platform/outside'
import { safeGet, safeKeys, safeRemove, safeSet } from '../../../core/platform/storage'
import { ApiError, NetError, unreadableAnswer } from '../../../core/request/errors'
import { getToken, isSameAccount } from '../../../core/session/token'
import { currentLang } from '../../../core/text/catalogue'
import { castOf, ownStoriesOf, type Reader, storyOf, stylesOf } from './answers'

const PREFIX = 'stories.c.'

/** The kept answer; a damaged one is dropped. */
export function readCopy<Answer>(key: string, read: Reader<Answer>): Answer | undefined {
  const text = safeGet(PREFIX + key)
  if (text === null) return undefined
  const copy = read(parseJson(text))
  if (copy === undefined) safeRemove(PREFIX + key)
  return copy
}

export const hasCopy = (key: string) => safeGet(PREFIX + key) !== null
export const forgetCopy = (key: string) => safeRemove(PREFIX + key)

export const writeCopy = (key: string, answer: unknown) => safeSet(PREFIX + key, JSON.stringify(answer))

/** An answer that is not what was asked for is no answer. */
const isUnreadable = ({ status, generic }: ApiError) => status === 200 && generic

/** No answer came, none that can be read, or the service is down: what was kept may stand in. */
export const isOutage = (error: unknown) =>
  error instanceof NetError || (error instanceof ApiError && (error.status >= 500 || isUnreadable(error)))

/** The answer as the record that it should be; any other fails as if none had come. */
export function readAnswer<Answer>(answer: unknown, read: Reader<Answer>): Answer {
  const record = read(answer)
  if (record === undefined) throw unreadableAnswer()
  return record
}

/** Counts the families on this device: an answer that comes after a change belongs to the one before. */
let families = 0

/**
 * Answers how to ask later whether the family is still here. It may have left in another page, too; and who had no
 * account yet may have got one.
 */
export function whileFamilyStays(): () => boolean {
  const family = families
  const token = getToken()
  return () => family === families && (!token || isSameAccount(token, getToken()))
}

/** Hands an answer on, unless another family has come to this device since it was asked for. */
export async function forThisFamily<Answer>(job: Promise<Answer>, use: (answer: Answer) => void) {
  const isHere = whileFamilyStays()
  const answer = await job
  if (isHere()) use(answer)
  return answer
}

/** An answer, and whether it is only the last one that was kept. */
export type KeptOrNew<Answer> = { answer: Answer; isKept: boolean }

/** Keeps what the job answers; in an outage the kept answer stands in for it. */
export async function withStoredCopy<Answer>(
  key: string,
  read: Reader<Answer>,
  job: () => Promise<Answer>,
): Promise<KeptOrNew<Answer>> {
  const isHere = whileFamilyStays()
  try {
    const answer = await job()
    if (isHere()) writeCopy(key, answer)
    return { answer, isKept: false }
  } catch (error) {
    const copy = isOutage(error) ? readCopy(key, read) : undefined
    if (copy === undefined) throw error
    return { answer: copy, isKept: true }
  }
}

/** The heroes and places as they were last known. */
export const cachedCast = (): CastMember[] | undefined => readCopy('cast', castOf)

export const cachedStory = (id: string): Story | null => readCopy(`story.${id}`, storyOf) ?? null
export const forgetCachedStory = (id: string) => forgetCopy(`story.${id}`)

/** A family's own story, when the kept list has its text. */
export function cachedOwnStory(id: string): OwnStory | undefined {
  return readCopy('mine', ownStoriesOf)?.find((story) => story.id === id && Boolean(story.segments?.length))
}

export function cachedStyles(lang: string = currentLang): StyleList | null {
  const kept = readCopy(`styles.${lang}`, stylesOf)
  return kept?.styles.length ? kept : null
}

/** Forgets every kept answer, as another family's evening begins. */
export function clearStoryCache() {
  families++
  for (const key of safeKeys(PREFIX)) safeRemove(key)
}
