/** What families tell the stories service about stories. */

import type { PollAnswer } from '../../../../shared/stories/poll'
import type {
  AudioTrack,
  Casting,
  MarkFields,
  OrderRequest,
  OwnStory,
} from '../../../../shared/stories/records'
import { localDayKey } from '../../../core/platform/localDay'
import { api } from '../../../core/request/api'
import { primaryStoryLang } from './langs'
import { send, storyPath } from './send'

const ORDER_MS = 190_000

export const orderStory = (request: OrderRequest, lang: string = primaryStoryLang()): Promise<OwnStory> =>
  send('POST', '/stories', { ...request, lang }, { timeoutMs: ORDER_MS, once: true })

export const deleteStory = (id: string) => send('DELETE', storyPath(id))

export const orderNarration = (id: string, casting: Casting): Promise<AudioTrack> =>
  send('POST', `${storyPath(id)}/audio?day=${localDayKey()}`, casting)

export const putMark = (id: string, fields: MarkFields) => send('PUT', `${storyPath(id)}/mark`, fields)

export const sendStoryFeedback = (answer: PollAnswer) => send('POST', '/stories/feedback', answer)

/** Moves the stories made on this device into the account that now opens here. */
export const adoptDeviceStories = (deviceToken: string, accountToken: string) =>
  api(
    '/stories/adopt',
    {
      method: 'POST',
      body: JSON.stringify({ token: deviceToken }),
      headers: { Authorization: `Bearer ${accountToken}` },
    },
    // The session may be about to change with a diary that is moving: nobody else writes then.
    { chat: true },
  )
