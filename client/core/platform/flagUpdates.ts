/** Asks the service which features are on. */

import { apiBase } from '../request/hosts'
import { chatToken } from '../session/chatCredential'
import { authorizationOf } from '../session/token'
import { currentLang } from '../text/catalogue'
import { installId, installStoreLabel, isNative, platform } from './app'
import { flagTableOf, flagValue, setFlags } from './flags'
import { localDayKey } from './localDay'
import { onSeen } from './presence'
import { safeGet, safeSet } from './storage'

const COUNTED_DAY = 'nuvika.flags.day'
const FETCH_TIMEOUT_MS = 8_000
const REFRESH_AFTER_MS = 60_000
const BUCKETS = 100

let lastFetchAt = 0

/** The share of installs, from 0 to 99, that a text falls into (FNV-1a). */
export function flagBucket(text: string): number {
  let hash = 2_166_136_261
  for (let at = 0; at < text.length; at++) {
    hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619)
  }
  return (hash >>> 0) % BUCKETS
}

/** Asks the service once; a failure leaves everything as it was. */
export async function fetchFlags(now = new Date()): Promise<void> {
  lastFetchAt = now.getTime()
  try {
    const today = localDayKey(now)
    const isCounted = safeGet(COUNTED_DAY) === today
    const { detectCountry } = await import('./country')
    const query = new URLSearchParams({
      platform: platform(),
      store: isNative() ? await installStoreLabel() : '',
      lang: currentLang,
      country: detectCountry() ?? '',
      bucket: String(flagBucket(installId())),
    })
    if (!isCounted) query.set('count', '1')
    const response = await fetch(`${apiBase()}/api/flags?${query}`, {
      headers: authorizationOf(chatToken()),
      signal: AbortSignal.timeout(FETCH_TIMEOUT_MS),
    })
    if (!response.ok) return
    const table = flagTableOf(await response.json())
    if (!table) return
    setFlags(table)
    if (!isCounted) safeSet(COUNTED_DAY, today)
    await tickDiagnostics()
  } catch {
    // The last table stays in force.
  }
}

let hasDiagnostics = false

async function tickDiagnostics() {
  if (!flagValue('diag') && !hasDiagnostics) return
  hasDiagnostics = true
  const { liveTick } = await import('../reports/diagnostics')
  await liveTick(() => flagValue('diag'))
}

/** Asks now, and again whenever the page comes back into view after more than a minute. */
export function startFlags() {
  void fetchFlags()
  onSeen(() => {
    if (Date.now() - lastFetchAt > REFRESH_AFTER_MS) void fetchFlags()
  })
}
