/** For whom a family reads, as this device remembers it. */

import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { storedValue } from './stored'
import { isKidRole, type KidRole, STORY_TOPICS, type StoryTopic } from './vocabulary'

/** A child of the first run whom the service doesn't know yet. */
export type KidDraft = {
  name: string
  role: KidRole
  /** Year-month-day. */
  born: string
  likes: StoryTopic[]
}

const drafts = storedValue('stories.kids', (stored) => (Array.isArray(stored) ? stored.filter(isDraft) : []))

function isDraft(item: unknown): item is KidDraft {
  if (typeof item !== 'object' || item === null) return false
  const { name, role, born, likes }: Partial<Record<keyof KidDraft, unknown>> = item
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
  drafts.set([...list])
  markWelcomed()
}

/** The child exists now; whatever else was stored meanwhile stays. */
export function dropKidDraft(draft: KidDraft) {
  const print = JSON.stringify(draft)
  const rest = [...drafts.get()]
  const index = rest.findIndex((other) => JSON.stringify(other) === print)
  if (index < 0) return
  rest.splice(index, 1)
  if (rest.length > 0) drafts.set(rest)
  else drafts.remove()
}

// ---- What was asked and chosen ----

const WELCOMED_KEY = 'stories.welcomed'
const WHO_KEY = 'stories.who'
const LIKES_ASKED_KEY = 'stories.likesAsked'
const TOYS_KEY = 'stories.toys'

/** Whether the first run was finished or skipped. */
export const isWelcomed = () => safeGet(WELCOMED_KEY) === '1'
export const markWelcomed = () => safeSet(WELCOMED_KEY, '1')

/** The kid whose stories are shown, or none for all of them. */
export const selectedKidId = (): string | null => safeGet(WHO_KEY)
export function setSelectedKidId(id?: string | null) {
  if (id) safeSet(WHO_KEY, id)
  else safeRemove(WHO_KEY)
}

export const likesAsked = () => safeGet(LIKES_ASKED_KEY) === '1'
export const markLikesAsked = () => safeSet(LIKES_ASKED_KEY, '1')

/** Whether the parent switched the toys shelf on or off; null leaves it to the child's age. */
export function toysSetting(): boolean | null {
  const stored = safeGet(TOYS_KEY)
  return stored === '1' || (stored === '0' ? false : null)
}
export const setToysSetting = (isOn: boolean) => safeSet(TOYS_KEY, isOn ? '1' : '0')
