import { Capacitor } from '@capacitor/core'
import { isNative, platform } from '../platform/app'
import { quietly } from '../platform/jobs'
import { askPhone } from '../platform/native/ask'
import { diaryStoragePlugin, type NativeChange, type NativeRow } from '../platform/native/diaryStorage'
import { partsOf } from '../reports/failures'
import { reportFault } from '../reports/faults'

const RETRY_AFTER_MS = 300

/** Whether this shell keeps data of its own, safe from a wiped web view. */
export const durableAvailable = () => isNative() && Capacitor.isPluginAvailable('DiaryStorage')

/** Where a diary's move to another account is noted, and what it carries. As changes, they clear that away. */
export const MERGE_NOTE = { store: 'system', key: 'merge' }
export const MERGE_BODY: NativeChange = { store: 'merge', clear: true }

let begun: Promise<unknown> | undefined

/** The store gave no answer in time. It may still act, and tell so later. */
export class StoreSilent extends Error {
  override name = 'TimeoutError'
  readonly code = 'TIMEOUT'

  constructor(readonly answer: Promise<unknown>) {
    super('Хранилище молчит')
  }
}

/** Calls the plugin, which is started once a run. Older shells have nothing to start. */
async function answerOf<Answer>(call: () => Promise<Answer>): Promise<Answer> {
  begun ??= quietly(() => diaryStoragePlugin.begin())
  const answer = begun.then(call)
  const first = await askPhone(
    answer.then((value) => ({ value })),
    undefined,
  )
  if (first) return first.value
  throw new StoreSilent(answer)
}

/** The rows of a store, or the one row under `key`. */
export async function durableRead(from: string, key?: string): Promise<NativeRow[]> {
  const answer = await withRetry('read', [], () => diaryStoragePlugin.read({ store: from, key }))
  if (answer.orphaned) reportRepair('база без ключа убрана в сторону')
  if (answer.corruptReset) reportRepair('повреждённая база убрана в сторону')
  return answer.rows
}

const reportRepair = (what: string) =>
  reportFault('storage', { message: `${what}, хранилище заведено заново`, place: 'durable' })

/** Applies all changes together. */
export async function durableWrite(changes: NativeChange[]): Promise<void> {
  await withRetry('write', changes, () => diaryStoragePlugin.write({ changes }))
}

/** A busy database is often free a moment later. */
async function withRetry<Answer>(operation: string, changes: NativeChange[], call: () => Promise<Answer>) {
  try {
    return await answerOf(call)
  } catch (error) {
    if (partsOf(error).code !== 'DATABASE') {
      reportStorageFault(operation, error, changes)
      throw error
    }
    await new Promise((resolve) => setTimeout(resolve, RETRY_AFTER_MS))
    try {
      const answer = await answerOf(call)
      reportStorageFault(operation, error, changes, 'повтор прошёл')
      return answer
    } catch (second) {
      reportStorageFault(operation, second, changes, 'повтор не прошёл')
      throw second
    }
  }
}

/** The identity as the shell keeps it; `legacy` when an older build wrote it. */
export async function readIdentityValue(): Promise<{ value?: string; legacy?: boolean }> {
  return (await identityCall({})) ?? {}
}

export async function writeIdentityValue(value: string): Promise<void> {
  await identityCall({ value })
}

async function identityCall(value: { value?: string }) {
  try {
    return await answerOf(() => diaryStoragePlugin.identity(value))
  } catch (error) {
    reportStorageFault('identity', error)
    throw error
  }
}

/** Tells Android's shell that a store on the device did not answer in time. */
export function reportStall(what: string): void {
  if (platform() === 'android' && durableAvailable()) void quietly(() => diaryStoragePlugin.stall({ what }))
}

export type NativeSigns = {
  exception?: string
  phase?: string
  sqlite?: number
  probe?: number
  errno?: number
  domain?: string
  what?: string
}

const NATIVE_PHASES = ['idle', 'start', 'keystore', 'open', 'unwrap', 'rows', 'legacy', 'reseal', 'write']
const within = (limit: number) => (value: unknown) =>
  Number.isInteger(value) && Math.abs(Number(value)) <= limit
const written = (pattern: RegExp) => (value: unknown) => typeof value === 'string' && pattern.test(value)

const SIGN_CHECKS: Record<keyof NativeSigns, (value: unknown) => boolean> = {
  exception: written(/^[A-Za-z][\w.$]{0,79}$/),
  phase: (value) => NATIVE_PHASES.some((phase) => phase === value),
  sqlite: within(1_000_000),
  probe: within(1_000_000),
  errno: within(1_000_000_000),
  domain: written(/^[A-Za-z][\w.$]{0,59}$/),
  what: written(/^[a-z]{1,20}$/),
}

/** What the shell tells about a failure, as far as it is well formed. */
export function nativeSigns(data: unknown): NativeSigns | undefined {
  if (typeof data !== 'object' || data === null) return undefined
  const valid = Object.entries(SIGN_CHECKS)
    .map(([name, check]): [string, unknown] => {
      const value: unknown = Reflect.get(data, name)
      return [name, check(value) ? value : undefined]
    })
    .filter(([, value]) => value !== undefined)
  return valid.length > 0 ? Object.fromEntries(valid) : undefined
}

function reportStorageFault(operation: string, error: unknown, changes: NativeChange[] = [], note = '') {
  const { code, message, data } = partsOf(error)
  const signs = nativeSigns(data)
  const isAway = document.hidden || ['unavail', 'inactive', 'bg'].includes(signs?.what ?? '')
  // A phone in a pocket is locked: that is no fault.
  if (code === 'LOCKED' && isAway) return

  const text = String(message ?? '')
  const cause = /\((sqlite -?\d+)\)/.exec(text)?.[1] ?? /\(corrupt (\w+)\)/.exec(text)?.[1]
  const probe = /probe (-?\d+)/.exec(text)?.[1]
  const system = code === 'STORAGE' && !cause ? [signs?.domain, signs?.errno] : []
  const stores = [...new Set(changes.map((change) => change.store))].sort().join(', ')
  const reasons = [code ?? 'без кода', cause, probe && `проба ${probe}`, ...system]
  const details = [stores, operation === 'write' && rowsLabel(changes.length), note]
  reportFault('storage', {
    message: [
      ['хранилище отказало:', operation, ...reasons]
        .filter((part) => part !== undefined && part !== '')
        .join(' '),
      ...details.filter(Boolean),
    ].join('; '),
    place: 'durable',
  })
}

function rowsLabel(count: number): string {
  if (count < 2) return '1 строка'
  return count < 10 ? '2–9 строк' : '10+ строк'
}
