/** The last searches that led to a story. */

import { safeGet, safeSet } from '../../../core/platform/storage'
import { parseJson } from '../content/stored'

const KEY = 'fenwyn.searches'
const MOST = 5
const SHORTEST = 2

export function readRecentSearches(): string[] {
  const list = parseJson(safeGet(KEY))
  if (!Array.isArray(list)) return []
  return list.filter((text) => typeof text === 'string' && text.trim() !== '').slice(0, MOST)
}

export function saveRecentSearch(query: string) {
  const text = query.trim()
  if (text.length < SHORTEST) return
  const others = readRecentSearches().filter((other) => other !== text)
  safeSet(KEY, JSON.stringify([text, ...others].slice(0, MOST)))
}
