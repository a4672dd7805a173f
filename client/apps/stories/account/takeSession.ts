import { quietly } from '../../../core/platform/jobs'
import { setCloudUnlessLocal } from '../../../core/session/modes'
import type { Auth } from '../../../core/session/profile'
import { getToken, setToken, tokenIn } from '../../../core/session/token'
import { dropQueueOnLogout } from '../../../core/sync/outbox'
import { importKidsFromDiary } from '../content/cast'
import { clearStoryCache } from '../content/copies'
import { adoptDeviceStories } from '../content/writes'

/** The one way to another session: `signIn` answers with its token, and what was made on this device comes along. */
export async function takeSession(
  auth: Pick<Auth, 'me' | 'reload' | 'forgetMe'>,
  signIn: () => Promise<unknown>,
  { onStored }: { onStored?: () => Promise<unknown> } = {},
): Promise<void> {
  const old = getToken()
  const token = tokenIn(await signIn())
  if (old && old !== token) {
    await adoptDeviceStories(old, token)
    clearStoryCache()
    dropQueueOnLogout()
  }
  setToken(token)
  setCloudUnlessLocal(token)
  await quietly(() => onStored?.())
  // The parent is signed in, whatever the line does now.
  const me = await quietly(() => auth.reload())
  if (me && me.babies.length > 0) await quietly(importKidsFromDiary)
}
