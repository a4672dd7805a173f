import type { ComponentType } from 'preact'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { listOf, parseJson } from '../../../core/platform/outside'
import { isModuleFailure, isPageThere } from '../../../kit/moduleFailure'

/**
 * A screen module that doesn't load mostly means that the files were replaced under the open page.
 * Loading the page again mends that; a module that can never load must not reload it for ever.
 */
const RELOADED_FOR = 'stories.reloadedFor'
const MAX_RELOADS = 3

/** Loads the page again for a module, once for each module; answers whether it does. */
export async function reloadForModule(error: unknown): Promise<boolean> {
  if (!(await isPageThere())) return false
  try {
    const earlier = listOf(parseJson(sessionStorage.getItem(RELOADED_FOR)))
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
  if (!isNative()) return false
  return (await quietly(async () => (await import('./ota')).leaveBrokenBundle())) ?? false
}

/** The component of a screen module; when it can't be had, one that ends on the crash screen. */
export async function guardModule<Props>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): Promise<ComponentType<Props>> {
  try {
    return (await load()).default
  } catch (error) {
    if (isModuleFailure(error) && ((await reloadForModule(error)) || (await returnToBuiltIn())))
      return () => null
    return () => {
      throw error
    }
  }
}
