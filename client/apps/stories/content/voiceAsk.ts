/** What the page of a relative asks and sends: it loads little, and knows no family. */

import type { VoiceAskRecord, VoiceSample } from '../../../../shared/stories/records'
import { api } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { primaryStoryLang } from './langs'
import { withRetry } from './retry'
import { send } from './send'

export const SAMPLE_MS = 60_000

/** Read from a prompt, or attached as a file in the family's language. */
export const voiceSample = (data: string, text?: string): VoiceSample =>
  text ? { data, text, consent: true } : { data, lang: primaryStoryLang(), consent: true }

/** A request for somebody's voice; the token comes from a link that anyone can write. */
export const fetchVoiceAsk = async (token: string): Promise<VoiceAskRecord> =>
  withRetry((timeoutMs) => api(`/stories/ask/${askSegment(token)}`, {}, { fresh: true, timeoutMs }))

/** `.` and `..` would leave the path even when they are encoded, so they name no request at all. */
function askSegment(token: string): string {
  if (token === '' || token === '.' || token === '..') throw new ApiError(404, '')
  return encodeURIComponent(token)
}

export const uploadAskedSample = async (token: string, data: string, text?: string) =>
  send('PUT', `/stories/ask/${askSegment(token)}/sample`, voiceSample(data, text), { timeoutMs: SAMPLE_MS })
