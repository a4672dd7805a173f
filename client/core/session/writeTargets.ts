/** Whose diary a new entry goes to: that of the chosen child, or of several at once, such as twins. */

import { safeGet } from '../platform/storage'
import { savedStore, useStore } from '../platform/store'
import { useAuth } from './profile'

const EVERYONE = 'everyone'

const chosen = savedStore<readonly string[] | typeof EVERYONE>(
  'nuvika.writeTo',
  (stored) => (Array.isArray(stored) && stored.every((id) => typeof id === 'string') ? stored : undefined),
  // Older builds knew only one or all.
  safeGet('nuvika.both') === '1' ? EVERYONE : [],
)

export function useWriteTargets() {
  const { me, baby } = useAuth()
  const ids = useStore(chosen)
  const kids = (me?.babies ?? []).map(({ id }) => id)
  const among = kids.filter((id) => ids === EVERYONE || ids.includes(id))
  const targets = baby && among.length > 1 && among.includes(baby.id) ? among : []
  return {
    /** The children that an entry goes to together; empty when it goes to one. */
    targets,
    both: targets.length > 1,
    /** The children that an entry goes to. */
    writeTo: targets.length > 0 ? targets : baby ? [baby.id] : [],
    setWriteTo: (next: readonly string[]) => chosen.set(next),
  }
}
