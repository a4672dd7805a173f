/** Shares the running promise: a second caller gets the job that is already under way. */
export function singleFlight<Args extends unknown[], Result>(job: (...args: Args) => Promise<Result>) {
  let running: Promise<Result> | undefined
  return (...args: Args): Promise<Result> => {
    running ??= job(...args).finally(() => {
      running = undefined
    })
    return running
  }
}

/** A chain on which jobs follow each other; a failed job does not stop the next one. */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(job: () => Promise<Result> | Result): Promise<Result> => {
    const next = last.then(job, job)
    last = next
    return next
  }
}

/** Runs work whose failure nobody needs to know of. */
export async function quietly<Result>(job: () => Promise<Result> | Result): Promise<Result | undefined> {
  try {
    return await job()
  } catch {
    return undefined
  }
}

/** Does one job after the other, whatever becomes of each; then fails as the first of them did. */
export async function tryAll(...jobs: readonly (() => unknown)[]): Promise<void> {
  const failures: unknown[] = []
  for (const job of jobs) {
    try {
      await job()
    } catch (error) {
      failures.push(error)
    }
  }
  if (failures.length > 0) throw failures[0]
}

/** Resolves after a while; rejects as soon as the signal aborts. */
export const pause = (ms: number, signal?: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer)
      reject(signal?.reason)
    }
    const timer = setTimeout(() => {
      signal?.removeEventListener('abort', stop)
      resolve()
    }, ms)
    signal?.addEventListener('abort', stop, { once: true })
  })

/** The outcome of some work, or the other value when it takes longer than this. */
export async function inTime<Value, Other>(
  work: Promise<Value>,
  limitMs: number,
  other: Other,
): Promise<Value | Other> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<Other>((resolve) => {
    timer = setTimeout(resolve, limitMs, other)
  })
  try {
    return await Promise.race([work, late])
  } finally {
    clearTimeout(timer)
  }
}
