import { quietly } from '../platform/jobs'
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
  let wasHidden = document.hidden
  const noteHidden = () => {
    wasHidden ||= document.hidden
  }
  document.addEventListener('visibilitychange', noteHidden)
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<'late'>((resolve) => {
    timer = setTimeout(() => resolve('late'), LOCAL_WAIT_MS)
  })
  try {
    const first = await Promise.race([work.then((value) => ({ value })), timeout])
    if (first !== 'late') return first.value
    state.timedOut = true
    void quietly(() => work)
    reportStall(label)
    const hidden = wasHidden ? ', страница скрыта' : ''
    reportFault('storage', { message: `хранилище не ответило за 2 с: ${label}${hidden}`, place: 'localWait' })
    return fallback
  } finally {
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', noteHidden)
  }
}
