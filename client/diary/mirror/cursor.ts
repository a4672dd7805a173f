/** How far the copy has come with the changes of the account's diary. */

import { isRecord, recordOf, stringsOf } from '../../core/platform/outside'
import { getToken, isSameAccount } from '../../core/session/token'
import { meta } from '../../core/storage/diary'
import type { Diary } from '../backend/draft'
import { PLAN_PATHS } from './paths'

/** Under this name the copy notes how far it has come. */
export const CURSOR = 'sync.cursor'
const CAUGHT = 'sync.caught'

/** What this build asks for; a copy that was made without one of them lacks rows. */
const PARTS = { labs: true, ex: true, wear: true, air: true, act: true, meal: true, whole: true }

export type SyncCursor = {
  /** The revision to ask from next. */
  rev: number
  /** The copy holds the whole diary. */
  ready: boolean
  shared: boolean
  /** The diary is being fetched anew, from its beginning. */
  replay?: boolean
  space?: string
  /** The copy may hold something twice, once as this device made it and once as the service has it. */
  mayDouble?: boolean
  /** Entries whose news had to be left out while they waited to be sent, and from where to ask for them again. */
  left?: { rev: number; ids: string[] }
  /** The copy from before still answers, while so many pages of the new one have come. */
  old?: number
  /** Entries that waited to be sent when the service told that they are deleted: they had arrived before. */
  gone?: string[]
}

/** Nothing when the copy has none, or one that can't be gone on with. */
export async function readCursor(session: string): Promise<SyncCursor | undefined> {
  const cursor = recordOf(await meta(CURSOR))
  if (!isSameAccount(cursor.token, session) || Object.keys(PARTS).some((part) => !cursor[part]))
    return undefined
  const { rev, ready, shared, replay, space, mayDouble, left, old } = cursor
  const gone = stringsOf(cursor.gone)
  if (typeof rev !== 'number') return undefined
  return {
    rev,
    ready: ready === true,
    shared: shared === true,
    ...(replay === true && { replay }),
    ...(mayDouble === true && { mayDouble }),
    ...(gone.length > 0 && { gone }),
    ...(typeof space === 'string' && { space }),
    ...(typeof old === 'number' && { old }),
    ...(isRecord(left) && { left: { rev: Number(left.rev) || 0, ids: stringsOf(left.ids) } }),
  }
}

export const writeCursor = (diary: Diary, cursor: SyncCursor) =>
  diary.setMeta(CURSOR, { token: getToken(), ...cursor, ...PARTS })

/** Whether the copy can answer for the whole diary, with what this device has yet to send. */
export async function syncReady(): Promise<boolean> {
  const session = getToken()
  const cursor = session === null ? undefined : await readCursor(session)
  return cursor !== undefined && isWhole(cursor)
}

/** Whether the copy holds the whole diary, as it is or as it was. */
export const isWhole = ({ ready, replay, old }: SyncCursor) => old !== undefined || (ready && !replay)

/** Whether these are known whole; some lists of plans are fetched once, and kept up to date from then on. */
export async function planCaught(...paths: string[]): Promise<boolean> {
  const plans = paths.filter((path) => PLAN_PATHS.includes(path))
  if (plans.length === 0) return true
  const caught = stringsOf(await meta(CAUGHT))
  return plans.every((path) => caught.includes(path))
}

export async function notePlanCaught(diary: Diary, path: string) {
  diary.setMeta(CAUGHT, [...new Set([...stringsOf(await diary.meta(CAUGHT)), path])])
}
