/** The reminders that the widget may keep silent: those of to-dos, formula, meals and for fathers. */

import { parseJson, recordOf } from '../../../core/platform/outside'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { setWidgetReminders } from '../../../core/platform/widget'
import { onFamilyLeft } from '../familyWork'

const QUIET = 'nuvika.remind.quiet'

let sent: string | undefined

function readRegistry(): Record<string, number[]> {
  const families = Object.entries(recordOf(parseJson(safeGet(QUIET))))
  return Object.fromEntries(
    families.map(([family, ids]) => [
      family,
      Array.isArray(ids) ? ids.filter((id) => Number.isInteger(id)) : [],
    ]),
  )
}

/** Notes which ids a family of reminders has, and tells the widget when that is new to it. */
export async function recordQuietIds(family: string, ids: readonly number[]): Promise<void> {
  const registry = { ...readRegistry(), [family]: [...ids] }
  safeSet(QUIET, JSON.stringify(registry))
  const entries = Object.values(registry)
    .flat()
    .map((id) => ({ kind: 'quiet', id, baby: null }))
  const text = JSON.stringify(entries)
  if (text === sent) return
  if (await setWidgetReminders('quiet', entries)) sent = text
}

export function clearQuietRegistry(): void {
  safeRemove(QUIET)
  sent = undefined
}
onFamilyLeft(clearQuietRegistry)
