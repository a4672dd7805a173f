import { quietly } from '../platform/jobs'
import { parseJson } from '../platform/outside'
import { safeGet, safeKeys, safeRemove, safeSet } from '../platform/storage'
import { babyOf, currentBabyId } from './baby'
import { localSide } from './localSide'

const CACHE_PREFIX = 'nuvika.cache:'

/** Lists that change seldom and open often. */
export const isCachedPath = (path: string) => /^\/(health\/meds|stash\/history)(\?|$)/.test(path)

export function cachedAnswer(path: string): { answer: unknown } | undefined {
  const answer = parseJson(safeGet(CACHE_PREFIX + path))
  return answer === undefined ? undefined : { answer }
}

export const cacheAnswer = (path: string, answer: unknown) =>
  safeSet(CACHE_PREFIX + path, JSON.stringify(answer) ?? 'null')

/** After any write, kept answers may be wrong. */
export function clearGetCache(): void {
  for (const key of safeKeys(CACHE_PREFIX)) safeRemove(key)
  pendingStamps.clear()
}

export const isDashboard = (path: string) => /^\/dashboard(\?|$)/.test(path)

const dashboardTimes = new Map<string, number>()
const pendingStamps = new Map<string, symbol>()

/** When the service last told how a child's day stands, in ms; 0 for never. */
export const dashboardFetchedAt = (babyId = currentBabyId() ?? '') => dashboardTimes.get(babyId) ?? 0

/** Notes the age of a dashboard answer; one from this device is as old as the diary says. */
export function stampDashboard(path: string, isLocal: boolean): void {
  const baby = babyOf(path)
  const stamp = Symbol(baby)
  pendingStamps.set(baby, stamp)
  dashboardTimes.set(baby, isLocal ? 0 : Date.now())
  if (!isLocal) return
  void quietly(async () => {
    const at = await localSide.dashboardAt(baby)
    if (pendingStamps.get(baby) === stamp) dashboardTimes.set(baby, at)
  })
}
