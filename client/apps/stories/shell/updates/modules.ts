import type { ComponentType } from 'preact'
import { isNative } from '../../../../core/platform/app'

/**
 * A screen module that doesn't load mostly means that the files were replaced under the open page.
 * Loading the page again mends that; a module that can never load must not reload it for ever.
 */
const RELOADED_FOR = 'stories.reloadedFor'
const MAX_RELOADS = 3
const MODULE_FAILURE =
  /dynamically imported module|importing a module script failed|unable to preload css|failed to load module script/i

export function isModuleFailure(error: unknown): boolean {
  return error instanceof Error && MODULE_FAILURE.test(error.message)
}

/** Loads the page again for a module, once for each module; answers whether it does. */
export function reloadForModule(error: unknown): boolean {
  if (!isNative() && !navigator.onLine) return false
  try {
    const stored: unknown = JSON.parse(sessionStorage.getItem(RELOADED_FOR) ?? '[]')
    const earlier = Array.isArray(stored) ? stored : []
    const failure = String(error)
    if (earlier.length >= MAX_RELOADS || earlier.includes(failure)) return false
    sessionStorage.setItem(RELOADED_FOR, JSON.stringify([...earlier, failure]))
  } catch {
    // Without a memory of earlier reloads there would be no end to them.
    return false
  }
  location.reload()
  return true
}

/** Leaves a downloaded bundle whose screens don't load; answers whether the page is being replaced. */
export async function returnToBuiltIn(): Promise<boolean> {
  return false
}

/** The platform's own notice of the same failure, which may come before anybody waits for the module. */
export function onPreloadFailure(event: Event & { payload?: unknown }) {
  if (reloadForModule(event.payload)) event.preventDefault()
}

/** The component of a screen module; when it can't be had, one that ends on the crash screen. */
export async function guardModule<Props>(
  load: () => Promise<{ default: ComponentType<Props> } | undefined>,
): Promise<ComponentType<Props>> {
  try {
    const module = await load()
    return module?.default ?? (() => null)
  } catch (error) {
    if (isModuleFailure(error) && (reloadForModule(error) || (await returnToBuiltIn()))) return () => null
    return () => {
      throw error
    }
  }
}
