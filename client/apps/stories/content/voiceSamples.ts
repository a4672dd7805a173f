/** Samples of the family's own voices: recorded here, or asked for by a link. */

import type { CastMember, VoiceAskRecord, VoiceSample } from '../../../../shared/stories/records'
import { api } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { changeMember, takeMember } from './castChanges'
import { forThisFamily } from './copies'
import { primaryStoryLang } from './langs'
import { withRetry } from './retry'
import { send } from './send'

const SAMPLE_MS = 60_000

/** Read from a prompt, or attached as a file in the family's language. */
const voiceSample = (data: string, text?: string): VoiceSample =>
  text ? { data, text, consent: true } : { data, lang: primaryStoryLang(), consent: true }

export const uploadVoiceSample = (id: string, data: string, text?: string): Promise<CastMember> =>
  forThisFamily(
    send('PUT', `/stories/cast/${encodeURIComponent(id)}/sample`, voiceSample(data, text), {
      timeoutMs: SAMPLE_MS,
    }),
    takeMember,
  )

export const deleteVoiceSample = (id: string) =>
  forThisFamily(send('DELETE', `/stories/cast/${encodeURIComponent(id)}/sample`), () =>
    changeMember(id, { sample: false }),
  )

export const createVoiceAsk = (id: string): Promise<{ token: string }> =>
  forThisFamily(send<{ token: string }>('POST', `/stories/cast/${encodeURIComponent(id)}/ask`, {}), () =>
    changeMember(id, { asked: true }),
  )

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
