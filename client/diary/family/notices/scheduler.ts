/** A kind of reminders that the app's screens set, each time with all that they are made of. */

import { isNative } from '../../../core/platform/app'
import { loadDiaryTexts } from '../../texts'
import { type FamilyWork, familyJobs, onFamilyLeft } from '../familyWork'
import { onFamilyPause, type Scheduler } from './pauseChange'

/**
 * Runs one after the other, and again with what it was last given when the family's pause begins or ends. Without
 * the phone's shell it does nothing.
 */
export function scheduler<Given extends unknown[]>(
  name: Scheduler,
  complaint: string,
  schedule: (work: FamilyWork, ...given: Given) => Promise<unknown>,
): (...given: Given) => Promise<void> {
  const oneByOne = familyJobs(complaint)
  let last: Given | undefined
  const run = (given: Given) =>
    oneByOne(async (work) => {
      await work.step(() => loadDiaryTexts())
      await schedule(work, ...given)
    })
  onFamilyPause(name, () => last && run(last))
  onFamilyLeft(() => {
    last = undefined
  })
  return async (...given) => {
    if (!isNative()) return
    last = given
    await run(given)
  }
}
