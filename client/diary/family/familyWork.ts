/** Work for the family that is signed in: its sign-out ends it, wherever it stands. */

import { quietly } from '../../core/platform/jobs'
import { createNotifier } from '../../core/platform/store'

let households = 0
const left = createNotifier()

/**
 * Whoever remembers something of a family forgets it here, at its sign-out. What page storage holds is removed in
 * `forget.ts`, which works without this code having been loaded.
 */
export const onFamilyLeft = (forget: () => void) => left.on(() => void quietly(forget))

/** The family for which this was begun has signed out. */
export class FamilyLeft extends Error {}

export type FamilyWork = {
  /** Fails once the family has signed out: the last look before the phone is told or something is kept. */
  check: () => void
  /** Does one step and answers its outcome, unless the family signed out before or meanwhile. */
  step: <Result>(work: () => Promise<Result> | Result) => Promise<Result>
}

/** To be called where the work begins, and handed on to all that it consists of. */
export function familyWork(): FamilyWork {
  const household = households
  const check = () => {
    if (household !== households) throw new FamilyLeft()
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

/** Does work that nobody waits for. A failure is noted; that the family has left is none. */
export async function forFamily(complaint: string, job: (work: FamilyWork) => Promise<unknown>) {
  try {
    await job(familyWork())
  } catch (error) {
    if (!(error instanceof FamilyLeft)) console.error(complaint, error)
  }
}
