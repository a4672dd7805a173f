/** The page of one evening: a parent signs in, and the app's own code does the rest. Bundled for `evenings.ts`. */

import { h, render } from 'preact'
import { restoreSession } from '../../client/apps/stories/account/accountRestore'
import { takeSession } from '../../client/apps/stories/account/takeSession'
import { useUnfinished } from '../../client/apps/stories/account/unfinished'
import { createCastMember } from '../../client/apps/stories/content/cast'
import { isNative } from '../../client/core/platform/app'
import { loadDeviceKey } from '../../client/core/platform/device'
import { api } from '../../client/core/request/api'
import { ensureDeviceAccount } from '../../client/core/session/deviceAccount'
import { setMode } from '../../client/core/session/modes'
import { type Auth, AuthProvider, useAuth } from '../../client/core/session/profile'
import { getToken } from '../../client/core/session/token'

/** What a parent has in hand to sign in with. */
export type Key =
  | { way: 'mail' | 'transfer'; code: string }
  | { way: 'apple' | 'google'; idToken: string }
  | { way: 'qr'; keys: object }
  | { way: 'device'; userId: string }

let auth: Auth | undefined

function Profile() {
  auth = useAuth()
  useUnfinished(nothing, nothing)
  return null
}
const nothing = async () => {}

const post = (path: string, body: object) => api(path, { method: 'POST', body: JSON.stringify(body) })

let hasToken = false

/** Whether the answer has come that can't be had a second time. */
async function noted(answer: Promise<unknown>) {
  const token = await answer
  hasToken = true
  return token
}

function signIn(key: Key): Promise<void> {
  if (!auth) throw new Error('The page is not open yet')
  switch (key.way) {
    case 'mail':
    case 'transfer':
      return takeSession(auth, () => noted(post('/auth/transfer/claim', { code: key.code, swap: true })), {
        code: key.code,
      })
    case 'apple':
    case 'google':
      return takeSession(auth, () =>
        post('/auth/social', { provider: key.way, idToken: key.idToken, swap: true }),
      )
    case 'qr':
      return takeSession(auth, () => post('/auth/qr/claim', key.keys), {
        onStored: () => post('/auth/qr/complete', key.keys),
      })
    case 'device':
      return takeSession(auth, () => restoreSession(key.userId))
  }
}

const family = {
  async open() {
    await loadDeviceKey()
    if (isNative()) await (await import('../../client/apps/stories/shell/phone')).restoreSession()
    setMode('cloud')
    render(h(AuthProvider, null, h(Profile, null)), document.body)
  },
  signIn,
  async makeHero(name: string) {
    await ensureDeviceAccount()
    await createCastMember({ kind: 'hero', name })
  },
  /** Whose session is open. */
  account: async () => (getToken() ? (await auth?.reload())?.user.id : undefined),
  hasToken: () => hasToken,
  /** Whether a change of the session still waits for a better line. */
  isUnfinished: () => localStorage.getItem('stories.session') !== null,
}

export type Family = typeof family

Object.assign(window, { family })
