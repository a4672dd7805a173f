/** Of all open pages, one moves the diary at a time; while it does, none of them writes. */

import { isMigrating, setMigrating } from './modes'

const LOCK = 'nuvika:move'

export const inOnePage = <Result>(job: () => Promise<Result>): Promise<Result> =>
  navigator.locks ? navigator.locks.request(LOCK, job) : job()

/** A page that was killed while it moved the diary has left a mark, which would keep the family from writing. */
export async function clearBrokenMove(): Promise<void> {
  if (!isMigrating()) return
  if (!navigator.locks) return setMigrating(false)
  await navigator.locks.request(LOCK, { ifAvailable: true }, (lock) => lock && setMigrating(false))
}
