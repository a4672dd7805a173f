/** Work for the family that is signed in: its sign-out ends it, wherever it stands. */

import { inTurn, quietly } from '../../core/platform/jobs'
import { createNotifier } from '../../core/platform/store'

let households = 0
const left = createNotifier()

/**
 * Whoever remembers something of a family forgets it here, at its sign-out. What page storage holds is removed in
 * `forget.ts`, which works without this code having been loaded.
 */
export const onFamilyLeft = (forget: () => void) => left.on(() => void quietly(forget))

/** Nobody waits for this any more: the family has signed out, or there is something newer to do. */
export class NoLongerWanted extends Error {}

export type FamilyWork = {
  /** Fails once the work is no longer wanted: the last look before the phone is told or something is kept. */
  check: () => void
  /** Does one step and answers its outcome, unless nobody wanted it before or meanwhile. */
  step: <Result>(work: () => Promise<Result> | Result) => Promise<Result>
}

/** To be called where the work begins, and handed on to all that it consists of. The signal may end it early. */
export function familyWork(signal?: AbortSignal): FamilyWork {
  const household = households
  const check = () => {
    if (household !== households || signal?.aborted) throw new NoLongerWanted()
  }
  return {
    check,
    async step(work) {
      check()
      const result = await work()
      check()
      return result
    },
  }
}

/** At a sign-out: whatever is under way for the family stops at its next step. */
export function endFamilyWork(): void {
  households++
  left.notify()
}

/** Does work that nobody waits for. A failure is noted; that the work is no longer wanted is none. */
export async function forFamily(
  complaint: string,
  job: (work: FamilyWork) => Promise<unknown>,
  work: FamilyWork = familyWork(),
) {
  try {
    await work.step(() => job(work))
  } catch (error) {
    if (!(error instanceof NoLongerWanted)) console.error(complaint, error)
  }
}

/** Such jobs one after the other, each for the family that was signed in when it was asked for. */
export function familyJobs(complaint: string) {
  const oneByOne = inTurn()
  return (job: (work: FamilyWork) => Promise<unknown>): Promise<void> => {
    const work = familyWork()
    return oneByOne(() => forFamily(complaint, job, work))
  }
}
