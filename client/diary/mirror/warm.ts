/** Fetches the whole diary once, list by list, where the service can't tell what has changed. */

import { isNative } from '../../core/platform/app'
import { singleFlight } from '../../core/platform/jobs'
import { isRecord } from '../../core/platform/outside'
import { api } from '../../core/request/api'
import { ApiError } from '../../core/request/errors'
import { getMode, isMigrating } from '../../core/session/modes'
import { getToken } from '../../core/session/token'
import { LIST_KINDS } from '../../core/sync/diaryPaths'
import { ALL_ACTIVITIES, OWN_LISTS } from './answers'
import { changeMirror, rowsIn } from './copy'
import { LEARNED } from './learned'
import { raiseSeen, snapshotCoversAll, snapshotOf, writeSnapshot } from './seen'

const PAGE = 200
const PAGES_A_LIST = 100
const PAGED_LISTS = ['/feedings', '/sleeps', '/diapers', '/weights', '/marks', '/moments']
const WHOLE_LISTS = ['/cheatsheets', '/stash', '/todos', '/notes']

/** Only on a phone: a browser asks the service for what it shows. Fails as soon as the connection does. */
export const warmMirror = singleFlight(async (profile: unknown): Promise<void> => {
  const session = getToken()
  if (!session || !isNative() || getMode() !== 'cloud' || isMigrating() || (await snapshotCoversAll())) return
  const babies = rowsIn(isRecord(profile) ? profile.babies : []).map(({ id }) => id)
  const held = (await snapshotOf()) ?? []
  const paths = [
    ...babies.filter((id) => !held.includes(id)).flatMap(pathsOfBaby),
    ...OWN_LISTS.map((list) => (WHOLE_LISTS.includes(list) ? list : `${list}?limit=${PAGE}`)),
  ]
  let isComplete = true
  for (const path of paths) isComplete = (await fetchList(session, path)) && isComplete
  if (isComplete) await changeMirror(session, async (diary) => writeSnapshot(diary, session, babies))
})

function pathsOfBaby(babyId: string): string[] {
  const baby = `baby=${encodeURIComponent(babyId)}`
  const activities = ALL_ACTIVITIES.map((name) => `&${name}=1`).join('')
  const lists = Object.keys(LIST_KINDS).filter((list) => !OWN_LISTS.includes(list))
  return [
    ...lists.map((list) => `${list}?${baby}&limit=${PAGE}${list === '/marks' ? activities : ''}`),
    `/milestones?${baby}&${LEARNED.milestones.query}`,
    `/teeth?${baby}&${LEARNED.teeth.query}`,
  ]
}

/** The answers get into the copy on their way here. */
async function fetchList(session: string, path: string): Promise<boolean> {
  const base = path.split('?')[0] ?? ''
  try {
    let answer = await api(path, {}, { fresh: true })
    if (!PAGED_LISTS.includes(base)) return true
    for (let page = 1; page < PAGES_A_LIST; page++) {
      const last = rowsIn(answer).at(-1)
      if (!last || rowsIn(answer).length < PAGE) {
        const babyId = new URLSearchParams(path.split('?')[1]).get('baby') ?? ''
        await changeMirror(session, (diary) =>
          raiseSeen(diary, { path: base, babyId }, Number.POSITIVE_INFINITY),
        )
        return true
      }
      const before = encodeURIComponent(String(last.startedAt ?? last.at ?? ''))
      answer = await api(
        `${path}&before=${before}&beforeId=${encodeURIComponent(last.id)}`,
        {},
        { fresh: true },
      )
    }
    return false
  } catch (error) {
    console.error('Слепок не взял', path, error)
    if (!(error instanceof ApiError)) throw error
    return false
  }
}
