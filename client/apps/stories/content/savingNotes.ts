/** What has to be remembered about saving: what the end of the app may break off, and what a parent doesn’t want. */

import { parseJson, stringsOf, textFieldsOf } from '../../../core/platform/outside'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { savedStore } from '../../../core/platform/store'

const SAVING_KEY = 'stories.saving'
const LONGEST_UNPINNED = 200

/** By story, the narration that is being kept. */
export const savingsUnderWay = (): Record<string, string> => textFieldsOf(parseJson(safeGet(SAVING_KEY)))

export const noteSaving = (id: string, audio: string): boolean =>
  safeSet(SAVING_KEY, JSON.stringify({ ...savingsUnderWay(), [id]: audio }))

export function forgetSaving(id: string) {
  const { [id]: _, ...others } = savingsUnderWay()
  if (Object.keys(others).length > 0) safeSet(SAVING_KEY, JSON.stringify(others))
  else safeRemove(SAVING_KEY)
}

/** Own stories that a parent took off the device. */
const unpinned = savedStore('stories.unpinned', stringsOf, [])
const others = (id: string) => unpinned.get().filter((other) => other !== id)

export const isUnpinned = (id: string) => unpinned.get().includes(id)
export const markUnpinned = (id: string) => unpinned.set([id, ...others(id)].slice(0, LONGEST_UNPINNED))

/** Forgets one of them, or all. */
export function clearUnpinned(id?: string) {
  const rest = id === undefined ? [] : others(id)
  if (rest.length > 0) unpinned.set(rest)
  else unpinned.remove()
}
