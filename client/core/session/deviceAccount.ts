import { quietly, singleFlight } from '../platform/jobs'
import { api } from '../request/api'
import { setCloudUnlessLocal } from './modes'
import { awaitIdentity, getToken, takeOwnToken, tokenIn } from './token'

const createAccount = singleFlight(async () => {
  const token = tokenIn(await api('/auth/device', { method: 'POST' }))
  // Someone may have signed in while the answer was on its way; their session stays.
  if (!getToken()) {
    takeOwnToken(token)
    setCloudUnlessLocal(token)
  }
  await quietly(awaitIdentity)
})

/** Gives a device that nobody signed in on an account of its own, before the first thing it wants to keep. */
export async function ensureDeviceAccount(): Promise<void> {
  if (!getToken()) await createAccount()
}
