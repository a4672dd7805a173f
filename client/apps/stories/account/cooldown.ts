import { recordOf } from '../../../core/platform/outside'
import { savedStore, useStore } from '../../../core/platform/store'
import { useTicker } from '../../../kit/ticker'
import { validEmail } from './emails'

/** A letter takes a while: another one before that would only confuse. */
const RESEND_AFTER_MS = 60_000
const TICK_MS = 1_000

/** Until when no further code is sent, by what it is for and the address. */
const ends = savedStore<Record<string, unknown>>('nuvika.emailCooldown', recordOf, {})

function running(now = Date.now()): Record<string, number> {
  const isRunning = (entry: [string, unknown]): entry is [string, number] =>
    typeof entry[1] === 'number' && entry[1] > now && entry[1] <= now + RESEND_AFTER_MS
  return Object.fromEntries(Object.entries(ends.get()).filter(isRunning))
}

/** How many seconds an address has to wait for its next code, and how to begin the wait. */
export function useEmailCooldown(scope: 'login' | 'link', typed: string) {
  useStore(ends)
  const key = `${scope}:${validEmail(typed) ?? ''}`
  const now = Date.now()
  const seconds = Math.ceil(((running(now)[key] ?? now) - now) / 1000)
  useTicker(seconds > 0 ? TICK_MS : undefined)
  return {
    seconds,
    start: () => ends.set({ ...running(), [key]: Date.now() + RESEND_AFTER_MS }),
  }
}
