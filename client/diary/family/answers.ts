/** What the widget reads of the diary beside the dashboard. It is drawn again often: each answer serves it for a while. */

import { listOf } from '../../core/platform/outside'
import { onSeen } from '../../core/platform/presence'
import { api } from '../../core/request/api'
import { healthWriteCount } from '../../core/request/writeRules'
import { onSynced } from '../mirror/sync'
import { onFamilyLeft } from './familyWork'

export const KEPT_MS = 30 * 60_000

type Kept<Value> = { at: number; writes: number; isRunning: boolean; answer: Promise<Value | undefined> }

type Options = {
  /** An answer from before a write of this run of the app has grown old. */
  writes?: () => number
  keepMs?: number
}

/** Keeps the answer to each path; while the service can't be asked, the one before serves on. */
export function keptAnswers<Value>(
  read: (path: string) => Promise<Value>,
  { writes = () => 0, keepMs = KEPT_MS }: Options = {},
) {
  const kept = new Map<string, Kept<Value>>()
  onFamilyLeft(() => kept.clear())
  return {
    get(path: string, now: number, maxAgeMs = keepMs): Promise<Value | undefined> {
      const before = kept.get(path)
      const isCurrent = before?.writes === writes()
      if (before && isCurrent && (before.isRunning || now - before.at < maxAgeMs)) return before.answer

      const ask = async () => {
        try {
          return await read(path)
        } catch {
          // Unless it was forgotten meanwhile, or asked for again.
          if (kept.get(path) === entry) {
            if (before?.writes === writes()) kept.set(path, before)
            else kept.delete(path)
          }
          return before?.answer
        } finally {
          entry.isRunning = false
        }
      }
      const entry: Kept<Value> = {
        at: now,
        writes: writes(),
        isRunning: true,
        answer: Promise.resolve(undefined),
      }
      kept.set(path, entry)
      entry.answer = ask()
      return entry.answer
    },
    clear: () => kept.clear(),
  }
}

const health = keptAnswers((path) => api<unknown>(path), { writes: healthWriteCount })
const lists = keptAnswers(async (path) => listOf(await api<unknown>(path)))

let isWatching = false

/** Others may have written since: from then on it is asked for anew. */
function watchHealth() {
  if (isWatching) return
  isWatching = true
  onSynced(({ others }) => others && health.clear())
  onSeen(health.clear)
}

/** What is known of a child's health; nothing when it was never reached. */
export function cachedHealthGet<Data>(path: string, now: number): Promise<Data | undefined>
export function cachedHealthGet(path: string, now: number): Promise<unknown> {
  watchHealth()
  return health.get(path, now)
}

export function cachedList<Row>(path: string, now: number): Promise<Row[]>
export async function cachedList(path: string, now: number): Promise<unknown[]> {
  return (await lists.get(path, now)) ?? []
}
