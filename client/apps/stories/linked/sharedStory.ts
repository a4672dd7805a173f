/** What the link of a shared story answers, to anybody and without an account. */

import type { Story } from '../../../../shared/stories/records'
import {
  isRecord,
  listOf,
  parseJson,
  recordOf,
  stringsOf,
  textFieldsOf,
} from '../../../core/platform/outside'
import { unreadableAnswer } from '../../../core/request/errors'
import { storyOf } from '../content/answers'
import { fetchFile } from '../media/fetchFile'

const LIMIT_MS = 30_000

export type SharedVoice = {
  id: string
  /** `roles` for a voice of each role, `own` for somebody of the family; any other is a narrator. */
  mode: string
  ms?: number
  marks?: number[]
  words?: number[][]
}

export type SharedStory = {
  story: Story
  lang: string
  /** The languages that the story exists in. */
  langs: string[]
  /** Where the service has its pictures, films and sounds, by asset key. */
  files: Record<string, string>
  voices: SharedVoice[]
}

/** Ends in the story, an `ApiError` or a `NetError`. */
export async function fetchSharedStory(path: string): Promise<SharedStory> {
  const answer = await fetchFile(path, { timeoutMs: LIMIT_MS })
  const data = recordOf(parseJson(await answer.text()))
  const story = storyOf(data.story)
  if (!story) throw unreadableAnswer()
  return {
    story,
    lang: typeof data.lang === 'string' ? data.lang : story.lang,
    langs: stringsOf(data.langs),
    files: textFieldsOf(data.files),
    voices: listOf(data.voices).filter(isVoice),
  }
}

export const isVoice = (value: unknown): value is SharedVoice =>
  isRecord(value) && typeof value.id === 'string' && typeof value.mode === 'string'
