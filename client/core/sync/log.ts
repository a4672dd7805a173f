/** Lines about the queue, for the diagnostics of one device. */

type Sink = (line: string) => void

const EARLY_LINES = 30

/** Nobody has said yet whether the lines are wanted: the first ones wait. */
let early: string[] | undefined = []
let sink: Sink | null = null

export function logOutbox(describe: () => string[]): void {
  if (!early && !sink) return
  try {
    for (const line of describe()) {
      if (sink) sink(line)
      else if (early && early.length < EARLY_LINES) early.push(line)
    }
  } catch {
    // A log must not disturb what it tells of.
  }
}

/** Sends the lines to a listener from now on; without one they are dropped. */
export function setOutboxLog(next: Sink | null): void {
  const waiting = early ?? []
  early = undefined
  sink = next
  if (next) logOutbox(() => waiting)
}
