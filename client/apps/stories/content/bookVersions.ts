/** The language version that a family chose for a single book. */

import { textFieldsOf } from '../../../core/platform/outside'
import { savedStore, useStore } from '../../../core/platform/store'

/** The chosen version of each book, by the ids of all its versions. */
type BookVersions = Record<string, string>

const bookVersions = savedStore<BookVersions>('stories.bookLangs', textFieldsOf, {})

export const useBookVersions = (): BookVersions => useStore(bookVersions)

export function bookVersion(storyId: string): string | null {
  const versions = bookVersions.get()
  return Object.hasOwn(versions, storyId) ? (versions[storyId] ?? null) : null
}

export function setBookVersion(versionIds: readonly string[], chosenId: string) {
  const chosen = Object.fromEntries([...versionIds, chosenId].map((id) => [id, chosenId]))
  bookVersions.set({ ...bookVersions.get(), ...chosen })
}

export const clearBookVersions = () => bookVersions.remove()
