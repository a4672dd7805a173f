/**
 * The order that is on its way. A story takes minutes to write, and a phone that is locked meanwhile, or an app that
 * is closed, never hears the answer. The note tells how to know the story once the service has it.
 */

import type { OwnStory } from '../../../../shared/stories/records'
import { isRecord, stringsOf } from '../../../core/platform/outside'
import { savedStore, useStore } from '../../../core/platform/store'
import { api } from '../../../core/request/api'
import { serverNow } from '../../../core/request/serverClock'
import { setSerialStory } from '../content/heard'

export type OrderNote = {
  /** When it was sent, in ms. */
  at: number
  /** The family's stories before it. */
  known: string[]
  /** It continues a story: the next part will follow this one. */
  isSequel: boolean
}

/** After this long the service has given up writing. */
const LONGEST_WRITING_MS = 190_000
/** The clocks of phone and service may differ by this much. */
const CLOCKS_DIFFER_MS = 300_000

const kept = savedStore<OrderNote | undefined>('stories.ordered', soundNote, undefined)

function soundNote(stored: unknown): OrderNote | undefined {
  if (!isRecord(stored) || typeof stored.at !== 'number') return undefined
  return { at: stored.at, known: stringsOf(stored.known), isSequel: stored.isSequel === true }
}

/** Stories that were the answer to an order: a list that is behind doesn't make them new again. */
const answered = new Set<string>()

/** Whether to look for a new story; who looks drops an outdated note. */
export const useIsOrdered = (): boolean => useStore(kept) !== undefined

/** The order on its way, if there is one. */
export function orderNote(): OrderNote | undefined {
  const note = kept.get()
  if (!note || !isOver(note)) return note
  kept.remove()
  return undefined
}

export const isOver = ({ at }: OrderNote) => Math.abs(Date.now() - at) >= LONGEST_WRITING_MS

/** Whether it is still this order that waits for its answer: another family may use the app by now. */
export const isNoted = (note: OrderNote) => kept.get() === note

export function noteOrder(own: readonly Pick<OwnStory, 'id'>[], isSequel: boolean): OrderNote {
  const note = { at: Date.now(), known: [...own.map(({ id }) => id), ...answered], isSequel }
  kept.set(note)
  return note
}

export const dropOrderNote = () => kept.remove()

/** The family's stories as the service has them at this moment, never a kept copy. */
export const readOwnStories = () => api<OwnStory[]>('/stories', {}, { fresh: true })

/** The story that the noted order became, if it is among these; with it, the order is done. */
export function takeOrdered(own: readonly OwnStory[]): OwnStory | undefined {
  const note = orderNote()
  const story = note && answerTo(note, own)
  if (story) finishOrder(note, story)
  return story
}

/** The story that was made since the order, and that nobody knew before. */
export const answerTo = ({ at, known }: OrderNote, own: readonly OwnStory[]): OwnStory | undefined =>
  own.find(
    ({ id, createdAt }) => !known.includes(id) && Date.parse(createdAt) >= serverNow(at) - CLOCKS_DIFFER_MS,
  )

/** The story is here, by whichever way it came. */
export function finishOrder({ isSequel }: OrderNote, { id }: OwnStory) {
  answered.add(id)
  if (isSequel) setSerialStory(id)
  kept.remove()
}
