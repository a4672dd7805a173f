/** Of all open pages, one moves the diary at a time; while it does, none of them writes. */

import { isMigrating, setMigrating } from './modes'

const LOCK = 'nuvika:move'

export const inOnePage = <Result>(job: () => Promise<Result>): Promise<Result> =>
  navigator.locks ? navigator.locks.request(LOCK, job) : job()

/** Keeps a diary where it is until the job is done. The job is told when one is moving already. */
export const holdingDiaries = <Result>(job: (isMoving: boolean) => Promise<Result>): Promise<Result> =>
  navigator.locks
    ? navigator.locks.request(LOCK, { ifAvailable: true }, (lock) => job(lock === null))
    : job(false)

/** A page that was killed while it moved the diary has left a mark, which would keep the family from writing. */
export async function clearBrokenMove(): Promise<void> {
  if (!isMigrating()) return
  if (!navigator.locks) return setMigrating(false)
  await navigator.locks.request(LOCK, { ifAvailable: true }, (lock) => lock && setMigrating(false))
}
