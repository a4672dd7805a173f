/** The last searches that led to a story. */

import { stringsOf } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'

const MOST = 5
const SHORTEST = 2

const searches = savedStore(
  'fenwyn.searches',
  (stored) => stringsOf(stored).filter(isSearch).slice(0, MOST),
  [],
)
const isSearch = (text: string) => text.trim() !== ''

export const readRecentSearches = (): string[] => searches.get()

export function saveRecentSearch(query: string) {
  const text = query.trim()
  if (text.length < SHORTEST) return
  // A repeated text moves to the front instead of standing there twice: tram after owl, tram gives
  // tram, owl. A new text on top of five pushes out the oldest.
  const others = readRecentSearches().filter((other) => other !== text)
  searches.set([text, ...others].slice(0, MOST))
}
