/** What becomes of a write after one try to deliver it. */
export type Outcome =
  /** It arrived. */
  | 'done'
  /** The service is tired: again, soon. */
  | 'retry'
  /** The service doesn't like it: again, but seldom. */
  | 'hold'
  /** The service will never take it. */
  | 'drop'
  /** Nothing gets through: the whole queue waits. */
  | 'stop'

export function outcomeOf(status: number | undefined, code?: string): Outcome {
  if (!status) return 'stop'
  if (status < 300) return 'done'
  if ([502, 503, 504].includes(status)) return 'stop'
  if (status >= 500) return 'retry'
  if (code === 'readOnly') return 'drop'
  if ([400, 422].includes(status) || code === 'size') return 'hold'
  return [401, 403, 423, 429].includes(status) ? 'stop' : 'drop'
}

const FIRST_PAUSE_MS = 60_000
export const LONGEST_PAUSE_MS = 21_600_000
const DOUBLINGS_MAX = 20

/** How long a write waits after so many tries. */
export const backoffMs = (tries: number): number =>
  Math.min(FIRST_PAUSE_MS * 2 ** Math.min(Math.max(tries - 1, 0), DOUBLINGS_MAX), LONGEST_PAUSE_MS)
