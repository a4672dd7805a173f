import { useCallback, useEffect, useState } from 'preact/hooks'
import { platform } from '../../../core/platform/app'
import { loadDeviceKey } from '../../../core/platform/device'
import { inTime, quietly } from '../../../core/platform/jobs'
import { isRecord, listOf, recordOf, stringsOf } from '../../../core/platform/outside'
import { api } from '../../../core/request/api'
import { leftAccounts } from '../../../core/session/leftAccounts'
import { isSignedOut } from '../../../core/session/token'
import { joinNames, translate, translatePlural } from '../../../core/text/catalogue'

/** An account that was used on this device before its storage was emptied. */
type FoundAccount = {
  userId: string
  lastSeenAt: string
  stories?: unknown
}
export type FoundAccounts = { found: FoundAccount[] }

const SEARCH_LIMIT_MS = 5_000
const REQUEST_TIMEOUT_MS = 4_000

/** Asks for the accounts of this device. Never fails; a search that takes too long finds nothing. */
export function findDeviceAccounts(): Promise<FoundAccounts> {
  return inTime(search(), SEARCH_LIMIT_MS, { found: [] })
}

async function search(): Promise<FoundAccounts> {
  const answer = await quietly(async () => {
    if (isSignedOut() || !(await loadDeviceKey())) return undefined
    return api('/auth/device/restore/find', { method: 'POST' }, { chat: true, timeoutMs: REQUEST_TIMEOUT_MS })
  })
  const left = leftAccounts()
  const found = listOf(recordOf(answer).found).filter(isFoundAccount)
  return { found: found.filter(({ userId }) => !left.includes(userId)) }
}

const isFoundAccount = (value: unknown): value is FoundAccount =>
  isRecord(value) && typeof value.userId === 'string'

/** The accounts to offer on an Android phone, as long as there are any, and how to put the offer away. */
export function useDeviceRestore(isLooking: boolean): [FoundAccounts | undefined, () => void] {
  const [restore, setRestore] = useState<FoundAccounts>()
  useEffect(() => {
    if (!isLooking || platform() !== 'android') return
    void findDeviceAccounts().then((accounts) => {
      if (accounts.found.length > 0) setRestore(accounts)
    })
  }, [isLooking])
  return [restore, useCallback(() => setRestore(undefined), [])]
}

/** An account as its family knows it: "Mira, Lev · 3 stories". */
export function foundAccountLabel({ stories }: FoundAccount): string {
  const { heroes, count } = recordOf(stories)
  const isAnyMade = typeof count === 'number' && count > 0
  const parts = [joinNames(stringsOf(heroes)), isAnyMade && translatePlural('st.pack.unit', count)]
  return parts.filter(Boolean).join(' · ') || translate('st.restore.saved')
}
