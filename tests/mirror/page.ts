/** The app without its screens: a family signs in and out and keeps its diary, and a test looks at the copy. */

import { h, render } from 'preact'
import { leaveAccount } from '../../client/apps/stories/account/leaveAccount'
import { restoreSession, restoreState } from '../../client/apps/stories/shell/phone'
import '../../client/apps/stories/shell/services'
import { isNative } from '../../client/core/platform/app'
import { api } from '../../client/core/request/api'
import { localApply } from '../../client/core/request/localApply'
import { isMoveUnfinished, setMode } from '../../client/core/session/modes'
import { clearBrokenMove } from '../../client/core/session/moveLock'
import { type Auth, AuthProvider, useAuth } from '../../client/core/session/profile'
import { recoverDiary } from '../../client/core/session/recoverDiary'
import { getToken, LOCAL_TOKEN, setToken } from '../../client/core/session/token'
import { KINDS, type Kind, META, wipeDiary, withDiary } from '../../client/core/storage/diary'
import { writesBlocked } from '../../client/core/sync/mergeJournal'
import { savePhoto } from '../../client/core/sync/photoQueue'
import { apiWrite, type WriteOptions, waitForDrain } from '../../client/core/sync/writes'
import { followAccount } from '../../client/diary/connect'
import { mirrorRead, pullChanges } from '../../client/diary/mirror/mirror'
import { finishMove } from '../../client/diary/move/finish'
import { moveDiary } from '../../client/diary/move/move'

let auth: Auth | undefined

function Family() {
  auth = useAuth()
  return null
}

async function start() {
  if (isNative()) await restoreSession()
  setMode(getToken() === LOCAL_TOKEN ? 'local' : 'cloud')
  if (isNative()) await restoreState()
  await clearBrokenMove()
  render(h(AuthProvider, { children: h(Family, {}) }), document.body)
  followAccount(async () => {})
}
const started = start()

const mirror = {
  async signIn(token: string) {
    await started
    setToken(token)
    await auth?.reload()
  },
  reload: async () => auth?.reload(),
  signOut: async () => auth && leaveAccount(auth, { discard: true }),
  me: async () => {
    await started
    return auth?.me
  },
  /** What a screen gets; or how that failed. */
  read: async (path: string, options = {}) => {
    await started
    return api<unknown>(path, {}, options).catch((error: unknown) => String(error))
  },
  write: (path: string, options: WriteOptions) => apiWrite(path, options),
  /** Shows writes to one path that were made at the same time, and sends none. */
  async show(path: string, ...writes: { method: string; body?: object }[]) {
    await Promise.all(
      writes.map(({ method, body }) => localApply(path, { method, body: JSON.stringify(body) })),
    )
  },
  sent: () => waitForDrain(5_000),
  pull: () => pullChanges(),
  /** Begins a diary that lives on this phone alone, with a photo; answers its id. */
  async beginLocally() {
    await started
    setMode('local')
    await api('/auth/device', { method: 'POST' })
    setToken(LOCAL_TOKEN)
    await auth?.reload()
    return savePhoto(new Blob(['photo'], { type: 'image/jpeg' }))
  },
  /** The system has emptied the database. */
  loseDiary: wipeDiary,
  /** Moves the diary to the account that a code opens; answers how that ended. */
  move: (code: string) =>
    moveDiary(code).then(
      () => 'done',
      (error: unknown) => String(error),
    ),
  /** Takes the way back to an earlier diary that a message offers; answers how that ended. */
  recover: (messageId: string) =>
    recoverDiary(messageId).then(
      () => 'done',
      (error: unknown) => String(error),
    ),
  /** What a start does about a move that was broken off. */
  async goOn() {
    await started
    if (await finishMove(async () => true)) await mirror.showAccount()
  },
  /** The family sees the account that is open now. */
  async showAccount() {
    auth?.forgetMe()
    await auth?.reload()
  },
  isMoving: () => isMoveUnfinished() || writesBlocked(),
  /** Whether the copy can answer this by itself. */
  holds: async (path: string) => {
    const answer = await mirrorRead(path)
    return answer ? answer.json() : undefined
  },
  rows: (kind: Kind) => rowsIn(kind),
  /** All that this device keeps. */
  everything: async () =>
    JSON.stringify([{ ...localStorage }, await Promise.all([...KINDS, META].map((store) => rowsIn(store)))]),
}

const rowsIn = (store: string) =>
  withDiary(
    (database) =>
      new Promise<Record<string, unknown>[]>((resolve, reject) => {
        const asked = database.transaction(store).objectStore(store).getAll()
        asked.onsuccess = () => resolve(asked.result)
        asked.onerror = () => reject(asked.error)
      }),
  )

declare global {
  interface Window {
    mirror: typeof mirror
  }
}

window.mirror = mirror
