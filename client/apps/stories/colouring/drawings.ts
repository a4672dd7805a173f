/**
 * The family's drawings, as the service has them: "My drawings" shows this list, and a page that is opened again is
 * looked up in it. Whatever is saved or deleted makes the list old.
 */

import type { Drawing } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { steadyNow } from '../../../core/platform/steadyClock'
import { createStore } from '../../../core/platform/store'
import { getToken, LOCAL_TOKEN, ownerOfToken } from '../../../core/session/token'
import { fetchDrawings } from './requests'

const NONE: Drawing[] = []

/** The last list that came; a failure leaves it as it is. */
export const familyDrawings = createStore(NONE)

/** When the list was asked for, and of which state of the drawings it tells. */
let known: { askedAt: number; owner?: string; changes: number } | undefined
let changes = 0
/** What was painted since. */
const savedPages = new Set<string>()
let underWay: { owner?: string; changes: number; list: Promise<Drawing[]> } | undefined

const owner = () => ownerOfToken(getToken())
const isNow = (state: typeof known | typeof underWay) =>
  state !== undefined && state.changes === changes && state.owner === owner()

export function noteSaved(page: string) {
  changes++
  savedPages.add(page)
}

export function noteDeleted(id: string) {
  changes++
  familyDrawings.set(familyDrawings.get().filter((drawing) => drawing.id !== id))
}

/**
 * Asks for the list anew; whoever asks while it is on its way gets the same one. Fails when it can't be had: that is
 * no empty list.
 */
export function reloadDrawings(): Promise<Drawing[]> {
  if (underWay && isNow(underWay)) return underWay.list
  const asked = { owner: owner(), changes, list: load() }
  underWay = asked
  void quietly(() => asked.list).then(() => {
    if (underWay === asked) underWay = undefined
  })
  return asked.list
}

async function load(): Promise<Drawing[]> {
  const asked = { askedAt: steadyNow(), owner: owner(), changes }
  const token = getToken()
  const list = token && token !== LOCAL_TOKEN ? await fetchDrawings() : NONE
  // Something was saved meanwhile, or somebody else has signed in.
  if (!isNow(asked)) return reloadDrawings()
  known = asked
  savedPages.clear()
  familyDrawings.set(list)
  return list
}

/** The list as it was at this moment or later. */
export const drawingsSince = async (moment: number): Promise<Drawing[]> =>
  known && known.askedAt >= moment && isNow(known) ? familyDrawings.get() : reloadDrawings()

/** Whether the family has painted this page, as far as this device knows; nothing before a first list has come. */
export function isPainted(page: string): boolean | undefined {
  if (!known || known.owner !== owner()) return undefined
  return savedPages.has(page) || familyDrawings.get().some((drawing) => drawing.page === page)
}
