/** Samples of the family's own voices, and the links that ask relatives for theirs. */

import type { CastMember } from '../../../../shared/stories/records'
import { changeMember, takeMember } from './castChanges'
import { forThisFamily } from './copies'
import { send } from './send'
import { SAMPLE_MS, voiceSample } from './voiceAsk'

/**
 * The answer is a whole member, so `takeMember` is handed over as it is; the two calls below
 * ignore their answer and change one field by id.
 */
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

/**
 * The answer is typed as a token alone, so `asked` is set on the member here.
 */
export const createVoiceAsk = (id: string): Promise<{ token: string }> =>
  forThisFamily(send<{ token: string }>('POST', `/stories/cast/${encodeURIComponent(id)}/ask`, {}), () =>
    changeMember(id, { asked: true }),
  )
