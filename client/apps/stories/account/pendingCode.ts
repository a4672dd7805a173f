import { recordOf } from '../../../core/platform/outside'
import { isRecent } from '../../../core/platform/spans'
import { savedStore } from '../../../core/platform/store'

/** How long a code that was mailed can be used. */
const CODE_LIFE_MS = 900_000

type PendingCode = { email: string; login: boolean; at: number }

const pending = savedStore<PendingCode | undefined>('stories.acctPending', readPending, undefined)

function readPending(stored: unknown): PendingCode | undefined {
  const { email, login, at } = recordOf(stored)
  return typeof email === 'string' && email && typeof at === 'number'
    ? { email, login: login === true, at }
    : undefined
}

/** The address to which a code is on its way, for a sheet that signs in (`login`) or one that saves. */
export function pendingEmail(login: boolean): string | undefined {
  const code = pending.get()
  const isFresh = code && isRecent(code.at, CODE_LIFE_MS)
  return isFresh && code.login === login ? code.email : undefined
}

/** Remembers where a code was sent, or forgets it. */
export function savePendingEmail(code?: { email: string; login: boolean }) {
  if (code) pending.set({ ...code, at: Date.now() })
  else pending.remove()
}
