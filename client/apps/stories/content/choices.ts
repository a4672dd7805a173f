/** What a parent was asked and has chosen on this device. */

import { readSwitch, safeGet, safeRemove, safeSet, saveSwitch } from '../../../core/platform/storage'

const WELCOMED_KEY = 'stories.welcomed'
const WHO_KEY = 'stories.who'
const LIKES_ASKED_KEY = 'stories.likesAsked'
const TOYS_KEY = 'stories.toys'

/** Whether the first run was finished or skipped. */
export const isWelcomed = () => readSwitch(WELCOMED_KEY) === true
export const markWelcomed = () => saveSwitch(WELCOMED_KEY, true)

/** The kid whose stories are shown, or none for all of them. */
export const selectedKidId = (): string | null => safeGet(WHO_KEY)
export function setSelectedKidId(id?: string | null) {
  if (id) safeSet(WHO_KEY, id)
  else safeRemove(WHO_KEY)
}

export const likesAsked = () => readSwitch(LIKES_ASKED_KEY) === true
export const markLikesAsked = () => saveSwitch(LIKES_ASKED_KEY, true)

/** Whether the parent switched the toys shelf on or off; null leaves it to the child's age. */
export const toysSetting = (): boolean | null => readSwitch(TOYS_KEY) ?? null
export const setToysSetting = (isOn: boolean) => saveSwitch(TOYS_KEY, isOn)
