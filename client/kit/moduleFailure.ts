/** When the browser can't fetch a screen's code. */

import { isNative } from '../core/platform/app'

const SERVER_ANSWER_MS = 4_000
const MODULE_FAILURE =
  /dynamically imported module|importing a module script failed|unable to preload css|failed to load module script/i

export function isModuleFailure(error: unknown): boolean {
  return error instanceof Error && MODULE_FAILURE.test(error.message)
}

/** Whether a page loaded now would come up at all; the phone's own files always do. */
export async function isPageThere(): Promise<boolean> {
  if (isNative()) return true
  try {
    const signal = AbortSignal.timeout(SERVER_ANSWER_MS)
    return (await fetch(location.pathname, { method: 'HEAD', cache: 'no-store', signal })).ok
  } catch {
    return false
  }
}
