/**
 * Android offers the accounts that a phone has had to whoever holds it. Those that were signed out here are noted by
 * their ids, and offered to nobody any more.
 */

import { platform } from '../platform/app'
import { parseJson, recordOf, stringsOf } from '../platform/outside'
import { safeGet } from '../platform/storage'
import { durableState } from '../storage/durable'
import { getToken, ownerOfToken, sessionChanges } from './token'

const LEFT = 'nuvika.left'

export const leftAccounts = (): string[] => stringsOf(parseJson(durableState.getItem(LEFT)))

const accountOfSession = () => /^account:(.+)$/.exec(ownerOfToken(getToken()) ?? '')?.[1]

/** A session that the service has ended is gone by now; its profile is not. */
function accountHere(): string | undefined {
  const { id } = recordOf(recordOf(parseJson(safeGet('nuvika.me'))).user)
  return accountOfSession() ?? (typeof id === 'string' ? id : undefined)
}

/** Notes the account whose session is about to end. */
export function noteLeft(): void {
  const account = accountHere()
  if (!account || platform() !== 'android' || leftAccounts().includes(account)) return
  durableState.setItem(LEFT, JSON.stringify([...leftAccounts(), account]))
}

// Who signs in again, by a code of their own, wants to be found again, too.
sessionChanges.on(() => {
  const left = leftAccounts()
  const others = left.filter((account) => account !== accountOfSession())
  if (others.length < left.length) durableState.setItem(LEFT, JSON.stringify(others))
})
