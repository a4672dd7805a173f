/** Which requests the family's diary on this device has to do with; known by the path alone. */

import { isDiaryPath, LIST_KINDS } from '../../core/sync/diaryPaths'
import { directWrite } from '../../core/sync/direct'

/** What the diary puts together from all it holds, when it holds enough. */
export const SNAPSHOT_PATHS = ['/dashboard', '/visits/next', '/marks/tummy/today']

const DAYS = ['/feedings', '/sleeps', '/diapers', '/weights', '/marks', '/moments', '/milestones']

/** What is counted from whole lists, and from which. */
export const DERIVED_PATHS: ReadonlyMap<string, readonly string[]> = new Map([
  ['/supply-state', ['/feedings', '/diapers']],
  ['/stats', ['/feedings', '/sleeps', '/diapers', '/weights']],
  ['/album', [...DAYS, '/teeth']],
  ['/calendar', DAYS],
  ['/search', DAYS],
  ['/health/meds', ['/health/events']],
])

export const PLAN_PATHS = ['/med-plans', '/meal-plans', '/formula-plans', '/supply-plans']

/** All that the copy of an account's diary can answer once it is whole. */
export const MIRROR_PATHS: ReadonlySet<string> = new Set([
  ...Object.keys(LIST_KINDS),
  ...SNAPSHOT_PATHS,
  ...DERIVED_PATHS.keys(),
  '/teeth',
  '/milestones',
  '/feed-plans',
  ...PLAN_PATHS,
])

export const baseOf = (path: string) => path.split('?')[0] ?? ''

/** Asked on every request, so that those for stories never wait for the diary. */
export function isForDiary(path: string): boolean {
  const base = baseOf(path)
  return base === '/me' || MIRROR_PATHS.has(base) || isDiaryPath(path) || !directWrite(path)
}
