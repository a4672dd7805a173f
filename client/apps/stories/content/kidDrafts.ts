/** The children that a family told of in the first run, until the service knows them. */

import { isRecord, listOf } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'
import { markWelcomed } from './choices'
import { isKidRole, type KidRole, STORY_TOPICS, type StoryTopic } from './vocabulary'

export type KidDraft = {
  name: string
  role: KidRole
  /** Year-month-day. */
  born: string
  likes: StoryTopic[]
}

/**
 * Entries are checked one by one, so a broken draft is left out without taking the others along.
 */
const drafts = savedStore<KidDraft[]>('stories.kids', (stored) => listOf(stored).filter(isDraft), [])

function isDraft(item: unknown): item is KidDraft {
  if (!isRecord(item)) return false
  const { name, role, born, likes } = item
  return (
    typeof name === 'string' &&
    typeof role === 'string' &&
    isKidRole(role) &&
    typeof born === 'string' &&
    /^\d{4}-\d{2}-\d{2}$/.test(born) &&
    Array.isArray(likes) &&
    likes.every((like) => STORY_TOPICS.some((topic) => topic === like))
  )
}

export const kidDrafts = (): KidDraft[] => drafts.get()

export function saveKidDrafts(list: readonly KidDraft[]) {
  // Replaces the whole stored list, so a caller who adds a kid must pass the earlier ones too.
  drafts.set([...list])
  markWelcomed()
}

/** The child exists now; whatever else was stored meanwhile stays. */
export function dropKidDraft(draft: KidDraft) {
  // Drafts have no id, so one is found by its JSON text, which also depends on the order of its
  // properties. Of two equal twins only one is taken out.
  const print = JSON.stringify(draft)
  // A copy, because splice would otherwise change the store's own list in place.
  const rest = [...drafts.get()]
  const index = rest.findIndex((other) => JSON.stringify(other) === print)
  if (index < 0) return
  rest.splice(index, 1)
  if (rest.length > 0) drafts.set(rest)
  else drafts.remove()
}
