import { connectFlagsLine } from '../reports/faults'
import { apiBase } from '../request/hosts'
import { chatToken } from '../session/chatCredential'
import { authorizationOf } from '../session/token'
import { currentLang } from '../text/catalogue'
import { installId, installStoreLabel, isNative, platform } from './app'
import { localDayKey } from './localDay'
import { isRecord } from './outside'
import { onSeen } from './presence'
import { safeGet, safeSet } from './storage'
import { savedStore, useStore } from './store'

/** Features that the service switches for each install, without a new build. */
type FeatureFlags = Record<string, boolean>

const FLAG_DEFAULTS: FeatureFlags = {
  mealPlan: false, // the family diary's meals with set times
  storyInk: true, // the text follows the voice word by word, not paragraph by paragraph
  diag: false, // live diagnostics, for one person at a time
  sceneSize: false, // the family diary's size of the home scene
  alexaPemra: false, // the skill's name in the hints of the speaker screen
}

const STORED_FLAGS = 'nuvika.flags'
const COUNTED_DAY = 'nuvika.flags.day'
const FETCH_TIMEOUT_MS = 8_000
const REFRESH_AFTER_MS = 60_000
const BUCKETS = 100
const REPORTED_NAME = /^[a-z][a-z0-9]{0,39}$/i

const flags = savedStore(STORED_FLAGS, tableOf, {})
let lastFetchAt = 0

export function flagValue(name: string): boolean {
  return flags.get()[name] ?? FLAG_DEFAULTS[name] ?? false
}

/** The same for a component, which is drawn again when the table changes. */
export function useFlag(name: string): boolean {
  useStore(flags)
  return flagValue(name)
}

/** Replaces the whole table: a name that is missing from it falls back to its default. */
export function setFlags(table: FeatureFlags) {
  const isSame = JSON.stringify(table) === JSON.stringify(flags.get())
  flags.set(isSame ? flags.get() : table)
}

/** The flags that the service sent, as fault reports carry them: `,diag=1,storyInk=0,`. */
export function flagsLine(): string {
  const table = flags.get()
  const names = Object.keys(table)
    .filter((name) => REPORTED_NAME.test(name))
    .sort()
  return names.length ? `,${names.map((name) => `${name}=${table[name] ? 1 : 0}`).join(',')},` : ''
}

connectFlagsLine(flagsLine)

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
    const table = tableOf(await response.json())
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

function tableOf(value: unknown): FeatureFlags | undefined {
  if (!isRecord(value)) return undefined
  const table: FeatureFlags = {}
  for (const [name, isOn] of Object.entries(value)) if (typeof isOn === 'boolean') table[name] = isOn
  return table
}
