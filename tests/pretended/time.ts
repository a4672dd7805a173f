/**
 * Time that goes on only when everybody waits for it: an evening of hours is over in a moment, and whoever lives
 * through it again meets the same moments in the same order.
 */

type Appointment = { at: number; job: () => void; isOff: boolean }

export type Time = ReturnType<typeof createTime>

/** Lets Node.js do what it does by itself. */
const breathe = () => new Promise<void>((resolve) => setImmediate(resolve))

export function createTime(begin: number) {
  let now = begin
  let working = 0
  /** The next one comes last; of one moment, the one that was made first. */
  const due: Appointment[] = []

  function after(ms: number, job: () => void): () => void {
    const appointment = { at: now + Math.max(ms, 0), job, isOff: false }
    let place = due.length
    while (place > 0 && (due[place - 1]?.at ?? 0) <= appointment.at) place--
    due.splice(place, 0, appointment)
    return () => {
      appointment.isOff = true
    }
  }

  function next(): Appointment {
    for (let appointment = due.pop(); appointment; appointment = due.pop()) {
      if (!appointment.isOff) return appointment
    }
    throw new Error('Everybody waits for something that never comes')
  }

  return {
    now: () => now,
    /** Answers how to call it off. */
    after,
    pause: (ms: number) => new Promise<void>((resolve) => after(ms, resolve)),
    /** Time stands still until this is done. */
    async during<Result>(work: Promise<Result>): Promise<Result> {
      working++
      try {
        return await work
      } finally {
        working--
      }
    },
    /** Lets it pass until then. */
    async until<Result>(end: Promise<Result>): Promise<Result> {
      let isOver = false
      const stop = () => {
        isOver = true
      }
      end.then(stop, stop)
      for (await breathe(); !isOver; await breathe()) {
        if (working > 0) continue
        const { at, job } = next()
        now = at
        job()
      }
      return end
    },
  }
}
