/** Whether the diary has changed since its last copy. Known to the next run of the app, too. */

import { safeHas, safeRemove, safeSet } from '../../core/platform/storage'
import { getMode } from '../../core/session/modes'

const DUE = 'nuvika.backupDue'

let changes = 0

/** Only a diary that exists nowhere else needs copies. */
export function noteChange(): void {
  changes++
  if (getMode() === 'local' && !safeHas(DUE)) safeSet(DUE, '1')
}

export const isBackupDue = () => safeHas(DUE)

/** Answers how to tell that everything until now has been copied. */
export function watchChanges(): () => void {
  const before = changes
  return () => {
    if (changes === before) safeRemove(DUE)
  }
}
