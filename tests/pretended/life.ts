import type { Chance } from '../queue/chance'
import type { Time } from './time'

/** What all that a page does hangs on: once it is closed, whatever was to come never does. */
export type Life = ReturnType<typeof createLife>

/** One for each who waits: all that wait for the same one would stay in memory. */
const never = () => new Promise<never>(() => {})

export function createLife(time: Time, chance: Chance) {
  let isOpen = true
  const ends = new Set<() => void>()
  const after = (ms: number, job: () => void) => time.after(ms, () => isOpen && job())
  const aWhile = (mostMs: number) => (mostMs * chance.below(1000)) / 1000
  return {
    isOpen: () => isOpen,
    now: time.now,
    after,
    /** After as long as a device may take for it. */
    soon: (mostMs: number, job: () => void) => after(aWhile(mostMs), job),
    /** The same for jobs that never overtake each other, and outlive the page. */
    post(mostMs: number) {
      let last = 0
      return (job: () => void) => {
        last = Math.max(last, time.now() + aWhile(mostMs))
        time.after(last - time.now(), job)
      }
    },
    /** The outcome of some work, if the page lives to see it. */
    async hear<Result>(work: Promise<Result>): Promise<Result> {
      try {
        const result = await work
        return isOpen ? result : await never()
      } catch (error) {
        if (isOpen) throw error
        return never()
      }
    },
    /** Calls back when the page is closed; answers how to call that off. */
    onEnd(job: () => void) {
      ends.add(job)
      return () => ends.delete(job)
    },
    end() {
      if (!isOpen) return
      isOpen = false
      for (const job of ends) job()
    },
  }
}
