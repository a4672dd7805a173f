import { parseJson, textFieldsOf } from '../platform/outside'
import { durableState } from '../storage/durable'
import { MERGED } from '../storage/queueKeys'

const MERGED_MAX = 50

const readMerged = () => textFieldsOf(parseJson(durableState.getItem(MERGED)))

/**
 * Entries that the service added to an open one, and that one's id. Kept beyond this run: the lock screen may tell of
 * such an entry long after.
 */
export const mergedIds = {
  has: (id: string) => Object.hasOwn(readMerged(), id),
  get: (id: string): string | undefined => readMerged()[id],
  set(id: string, open: string) {
    const others = Object.entries(readMerged()).filter(([other]) => other !== id)
    const kept = [...others, [id, open]].slice(-MERGED_MAX)
    durableState.setItem(MERGED, JSON.stringify(Object.fromEntries(kept)))
  },
}
