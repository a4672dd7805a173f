import { localSide } from './localSide'
import { localWait, type WaitState } from './localWait'

/** Shows a write in the diary on this device before the service has heard of it. */
export async function localApply(
  path: string,
  init: RequestInit,
  wait: WaitState = { timedOut: false },
): Promise<Response | undefined> {
  if (!localSide.covers(path)) return undefined
  return localWait(localSide.write(path, init), undefined, 'запись', wait)
}
