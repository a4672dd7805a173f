/** Within this much, the device's own clock is right enough. */
const TOLERATED_MS = 300_000
/** The service's clock, as an answer tells it, is cut to whole seconds. */
const HALF_SECOND_MS = 500

type Measurement = { skew: number; at: number; steadyAt: number }
let measured: Measurement | undefined

/** Compares the device's clock with the service's, by the `Date` of an answer. */
export function noteServerDate(date: string | null, sentAt: number, now = Date.now()): void {
  const serverTime = Date.parse(date ?? '')
  if (Number.isNaN(serverTime)) return
  const skew = (sentAt + now) / 2 - (serverTime + HALF_SECOND_MS)
  measured = { skew, at: now, steadyAt: performance.now() }
}

/** The time as the service sees it, when the device's clock is plainly wrong. */
export function serverNow(now = Date.now()): number {
  if (!measured) return now
  const { skew, at, steadyAt } = measured
  // Somebody has set the clock since: what was measured says nothing any more.
  const isReset = Math.abs(now - at - (performance.now() - steadyAt)) >= TOLERATED_MS
  return isReset || Math.abs(skew) < TOLERATED_MS ? now : now - skew
}
