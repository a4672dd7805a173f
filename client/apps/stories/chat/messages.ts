/** The thread with the developers, as the service keeps it, and the small answers to single messages. */

import type { FeedbackCards, FeedbackMessage } from '../../../../shared/chat/records'
import { quietly } from '../../../core/platform/jobs'
import { isRecord, listOf, recordOf, stringsOf } from '../../../core/platform/outside'
import { api } from '../../../core/request/api'
import { hasChatToken, setChatUnread } from '../../../core/session/chatCredential'
import { isLocalMode } from '../../../core/session/modes'
import type { Auth } from '../../../core/session/profile'
import { apiWrite } from '../../../core/sync/writes'

/** All messages, the oldest first. */
export async function loadChat(): Promise<FeedbackMessage[]> {
  if (isLocalMode() && !hasChatToken()) return []
  return listOf(await api<unknown>('/messages?cards=1&recovery=1', {}, { chat: true })).flatMap(messagesIn)
}

/** Nothing is unread any more, here at once and with the service as soon as it hears of it. */
export function markChatRead(patchMe: Auth['patchMe']): void {
  // Whoever shows the profile draws anew with each change of it.
  patchMe((me) => (me.mail ? { ...me, mail: 0 } : me))
  setChatUnread(0)
  void quietly(() => apiWrite('/messages/read', { key: 'messages:read', chat: true }))
}

/** Sets the family's reaction to a message, or takes it back. */
export const sendReaction = (id: string, emoji: string | null) =>
  quietly(() => apiWrite(`/messages/${id}/reaction`, { body: { emoji }, key: `reaction:${id}`, chat: true }))

/** Tells that somebody went to the store to write a review. */
export const sendRateTap = (id: string) =>
  quietly(() => apiWrite(`/messages/${id}/rate-tap`, { key: `rate-tap:${id}`, chat: true }))

// ---- What the service may say ----

/** Ids go into addresses. */
const isId = (value: unknown): value is string => typeof value === 'string' && /^[\w-]{1,64}$/.test(value)
const isText = (value: unknown): value is string => typeof value === 'string'

/** What this app doesn't understand of a message is left out, and the rest is still read. */
function messagesIn(value: unknown): FeedbackMessage[] {
  const { id, fromDev, text, at, photos, videos, files, reaction, replyTo, cards } = recordOf(value)
  if (!isId(id) || !isText(text) || !isText(at) || Number.isNaN(Date.parse(at))) return []
  return [
    {
      id,
      fromDev: fromDev === true,
      text,
      at,
      photos: listOf(photos).filter(isId),
      videos: listOf(videos).filter(isId),
      files: listOf(files).flatMap((file) => {
        const { id, name } = recordOf(file)
        return isId(id) && isText(name) ? { id, name } : []
      }),
      reaction: isText(reaction) ? reaction : null,
      replyTo: isId(replyTo) ? replyTo : undefined,
      cards: isRecord(cards) ? cardsIn(cards) : undefined,
    },
  ]
}

function cardsIn({ audio, sounds, choices, rate, recovery }: Record<string, unknown>): FeedbackCards {
  return {
    audio: listOf(audio).flatMap((clip) => {
      const { id, title, ms } = recordOf(clip)
      return isId(id) && isText(title) ? { id, title, ...(typeof ms === 'number' && ms >= 0 && { ms }) } : []
    }),
    sounds: stringsOf(sounds).filter((sound) => /^[a-z]{2,16}$/.test(sound)),
    choices: stringsOf(choices),
    rate: rate === true,
    recovery: recoveryIn(recordOf(recovery)),
  }
}

const recoveryIn = ({ userId, epoch, expiresAt }: Record<string, unknown>): FeedbackCards['recovery'] =>
  isText(userId) && typeof epoch === 'number' && isText(expiresAt) ? { userId, epoch, expiresAt } : undefined
