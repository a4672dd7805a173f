import { quietly } from '../../../core/platform/jobs'
import { safeKeys, safeRemove } from '../../../core/platform/storage'
import { api } from '../../../core/request/api'
import type { Auth } from '../../../core/session/profile'
import { clearStoryCache } from '../content/copies'
import { removeAllSaved } from '../content/offline'
import { notifyVideoQuality } from '../media/hd'
import { reloadViewMode } from '../media/viewMode'
import { reloadAutoNext } from '../player/preferences'
import { cancelReminder } from '../shell/reminder'

/** Logs out, or deletes the account, and leaves nothing of the family on this device. */
export async function leaveAccount(
  auth: Auth,
  { deletes = false, discard = false }: { deletes?: boolean; discard?: boolean },
): Promise<void> {
  if (deletes) await api('/me', { method: 'DELETE' })
  await auth.logout({ deleted: deletes, discard })
  await cancelReminder()
  clearStoryCache()
  await removeAllSaved()
  for (const key of safeKeys('stories.', 'st.poll.', 'st.finishedStories')) safeRemove(key)
  reloadViewMode()
  notifyVideoQuality()
  reloadAutoNext()
  await quietly(() => auth.reload())
}
