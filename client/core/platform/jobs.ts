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
