import { pause, quietly, singleFlight } from '../platform/jobs'
import { api } from '../request/api'
import { setCloudUnlessLocal } from './modes'
import { isAnyoneLeaving } from './refusal'
import { awaitIdentity, getToken, takeOwnToken, tokenIn } from './token'

const LOOK_AGAIN_MS = 100
const LEAVING_LIMIT_MS = 10_000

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
  if (!getToken()) await lastFamilyGone()
  if (!getToken()) await createAccount()
}

/** Ends when nothing of a family is left that has signed out: it must not come into the next account. */
export async function lastFamilyGone(): Promise<void> {
  for (let waited = 0; isAnyoneLeaving() && waited < LEAVING_LIMIT_MS; waited += LOOK_AGAIN_MS) {
    await pause(LOOK_AGAIN_MS)
  }
}
