import { inTime, quietly } from '../platform/jobs'
import { watchHiding } from '../platform/presence'
import { reportFault } from '../reports/faults'
import { reportStall } from '../storage/nativeStore'

const LOCAL_WAIT_MS = 2_000

/** One request's patience with the stores of this device: once lost, it waits for none of them again. */
export type WaitState = { timedOut: boolean }

/** Waits for a local store, but not for long: the service answers too. */
export async function localWait<Value, Fallback>(
  work: Promise<Value>,
  fallback: Fallback,
  label: string,
  state: WaitState,
): Promise<Value | Fallback> {
  if (state.timedOut) {
    void quietly(() => work)
    return fallback
  }
  const hiding = watchHiding()
  try {
    const first = await inTime(
      work.then((value) => ({ value })),
      LOCAL_WAIT_MS,
      undefined,
    )
    if (first) return first.value
    state.timedOut = true
    reportStall(label)
    const hidden = hiding.wasHidden() ? ', страница скрыта' : ''
    reportFault('storage', { message: `хранилище не ответило за 2 с: ${label}${hidden}`, place: 'localWait' })
    return fallback
  } finally {
    hiding.stop()
  }
}
