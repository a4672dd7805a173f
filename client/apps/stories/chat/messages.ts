/** The thread with the developers, as the service keeps it, and the small answers to single messages. */

import * as z from 'zod/mini'
import type { FeedbackMessage } from '../../../../shared/chat/records'
import { quietly } from '../../../core/platform/jobs'
import { listOf } from '../../../core/platform/outside'
import { api } from '../../../core/request/api'
import { hasChatToken, setChatUnread } from '../../../core/session/chatCredential'
import { isLocalMode } from '../../../core/session/modes'
import type { Auth } from '../../../core/session/profile'
import { apiWrite } from '../../../core/sync/writes'

/** All messages, the oldest first. */
export async function loadChat(): Promise<FeedbackMessage[]> {
  if (isLocalMode() && !hasChatToken()) return []
  const answer = await api<unknown>('/messages?cards=1&recovery=1', {}, { chat: true })
  return listOf(answer).flatMap((message) => MESSAGE.safeParse(message).data ?? [])
}

/** Nothing is unread any more, here at once and with the service as soon as it hears of it. */
export function markChatRead(patchMe: Auth['patchMe']): void {
  patchMe((me) => ({ ...me, mail: 0 }))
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
const ID = z.string().check(z.regex(/^[\w-]{1,64}$/))

/** A part that this app doesn't understand is left out, and the rest of the message is still read. */
const maybe = <Schema extends z.core.$ZodType>(schema: Schema) => z.catch(z.optional(schema), undefined)
const list = <Schema extends z.core.$ZodType>(schema: Schema) => z.catch(z.array(schema), [])

const CARDS = z.object({
  audio: list(z.object({ id: ID, title: z.string(), ms: maybe(z.number().check(z.nonnegative())) })),
  sounds: list(z.string().check(z.regex(/^[a-z]{2,16}$/))),
  choices: list(z.string()),
  rate: maybe(z.boolean()),
  recovery: maybe(z.object({ userId: z.string(), epoch: z.number(), expiresAt: z.string() })),
})

const MESSAGE = z.object({
  id: ID,
  fromDev: z.boolean(),
  text: z.string(),
  at: z.string().check(z.refine((at) => !Number.isNaN(Date.parse(at)))),
  photos: maybe(z.array(ID)),
  videos: maybe(z.array(ID)),
  files: maybe(z.array(z.object({ id: ID, name: z.string() }))),
  reaction: maybe(z.nullable(z.string())),
  replyTo: maybe(ID),
  cards: maybe(CARDS),
})
