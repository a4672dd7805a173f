/** How a child took a new food. "No reaction", written where a reaction belongs, means that all was well. */

import type { Time } from './records'

type SolidEntry = {
  reactionAt?: Time
  reactionText?: string | null
  /** Since when the food counts as tolerated. */
  okAt?: Time
  /** A photo of the reaction. */
  photoId?: string | null
}

const NONE = /^(?:нет|no|ні|реакци\p{L}*\s*(?:не\s*было|нет))[.!]?$/iu

export function markNoReaction<E extends SolidEntry>(entry: E): E {
  const { reactionAt, reactionText, okAt, photoId } = entry
  if (!reactionAt || photoId || !NONE.test(reactionText?.trim() ?? '')) return entry
  return { ...entry, okAt: okAt || reactionAt, reactionAt: null, reactionText: null }
}

/** What to store of a new entry, or of a change to the stored one. */
export function normSolidReaction<E extends SolidEntry>(
  incoming: E,
  stored?: Pick<SolidEntry, 'photoId' | 'okAt'> | null,
): E {
  const photoId = incoming.photoId === undefined ? stored?.photoId : incoming.photoId
  const { okAt, reactionAt } = markNoReaction({ ...incoming, photoId })
  if (reactionAt === incoming.reactionAt) return incoming
  const settled = { ...incoming, reactionAt: null, reactionText: null }
  return incoming.okAt === undefined && stored?.okAt ? settled : { ...settled, okAt }
}
