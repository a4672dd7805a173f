/** What a parent was asked and has chosen on this device. */

import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'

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
