/**
 * What this run remembers of writes that have left the queue, for the lists that are loaded meanwhile. Another open page
 * and the next start know nothing of it: it may spare a request, but nothing that a family wrote can depend on it.
 * All times are those of the steady clock: on one that is set back, an old list would be the newer one.
 */

import { steadyNow } from '../platform/steadyClock'
import { type Body, babyCreationOf, isEditItem, type OutboxItem, touchedIds } from './items'

const REMEMBERED_MS = 600_000
const TAKES_MAX = 500
const DELETING_MAX = 100

const edits = new Map<string, number>()
const takes = new Map<string, number>()
const createdBabies = new Map<string, { body: Body; at: number }>()
/** Entries that the service didn't want. */
export const droppedCreations = new Set<string>()
let deleting: { id: unknown }[] = []

export function noteEdits(items: readonly OutboxItem[], now = steadyNow()): void {
  for (const id of items.filter(isEditItem).flatMap(touchedIds)) edits.set(id, now)
  forgetOld(edits, now)
}

export function noteTake(target: string, now = steadyNow()): void {
  takes.delete(target)
  takes.set(target, now)
  forgetOld(takes, now)
  const [oldest] = takes.keys()
  if (takes.size > TAKES_MAX && oldest !== undefined) takes.delete(oldest)
}

function forgetOld(times: Map<string, number>, now: number) {
  for (const [id, at] of times) if (now - at > REMEMBERED_MS) times.delete(id)
}

/** Entries edited since a time. */
export const editedSince = (time: number): string[] => idsSince(edits, time)

/** Entries whose write has left the queue since a time. */
export const takenSince = (time: number): string[] => idsSince(takes, time)

const idsSince = (times: Map<string, number>, time: number) =>
  [...times].filter(([, at]) => at >= time).map(([id]) => id)

export function noteCreatedBaby(item: OutboxItem, now = steadyNow()): void {
  const baby = babyCreationOf(item)
  if (baby && item.body) createdBabies.set(baby, { body: item.body, at: now })
}

/** Children whom the service has heard of since a time. */
export const createdSince = (time: number): Body[] =>
  [...createdBabies.values()].filter(({ at }) => at >= time).map(({ body }) => body)

/** An entry that is on its way out takes no more edits. Answers how to take back this deletion, but no later one. */
export function markDeleting(id: string): () => void {
  const mark = { id }
  deleting = [...deleting.filter((other) => other.id !== id), mark].slice(-DELETING_MAX)
  return () => {
    deleting = deleting.filter((other) => other !== mark)
  }
}

export function unmarkDeleting(id: unknown): void {
  deleting = deleting.filter((other) => other.id !== id)
}

export const isDeleting = (id: string) => deleting.some((other) => other.id === id)

export function forgetRecent(): void {
  createdBabies.clear()
  droppedCreations.clear()
  deleting = []
}
