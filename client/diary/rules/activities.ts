/** What a child does regularly: some things that all families know, and those of its own. */

import { diaryText } from '../texts'

const LONGEST_NAME = 40
const LONGEST_KEY = 44

/** Begins the names that a family has thought of. */
export const OWN = 'own:'

export const BUILTIN_ACTIVITIES = ['massage', 'gym', 'swim'] as const
const builtin = (name: unknown) => BUILTIN_ACTIVITIES.find((known) => known === name)

export const isOwn = (name: unknown): name is string => typeof name === 'string' && name.startsWith(OWN)

export const isActivityName = (name: unknown): name is string =>
  builtin(name) !== undefined ||
  (isOwn(name) && name.length <= LONGEST_KEY && name.slice(OWN.length).trim() !== '')

export const ownActivityName = (name: string): string => OWN + name.trim().slice(0, LONGEST_NAME)

export function activityTitle(lang: string, name: unknown): string {
  const known = builtin(name)
  if (known) return diaryText(lang, `acts.${known}`)
  return typeof name === 'string' && name ? name.replace(OWN, '') : diaryText(lang, 'acts.title')
}
