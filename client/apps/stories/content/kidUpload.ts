import { singleFlight } from '../../../core/platform/jobs'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { dropKidDraft, kidDrafts } from './kids'
import { createCastMember } from './writes'

/**
 * Makes a hero of every stored kid, those stored meanwhile included. After a failure the rest stay
 * stored for the next time.
 */
export const uploadKidDrafts = singleFlight(async (): Promise<void> => {
  if (kidDrafts().length === 0) return
  await ensureDeviceAccount()
  for (let draft = kidDrafts()[0]; draft; draft = kidDrafts()[0]) {
    const { name, role, born, likes } = draft
    await createCastMember({ kind: 'hero', name: name.trim(), role, born, likes })
    dropKidDraft(draft)
  }
})
