/** The page of one phone's evening: the app without its screens, over the family's diary. Bundled for `evenings.ts`. */

import { h, render } from 'preact'
import { leaveAccount } from '../../client/apps/stories/account/leaveAccount'
import { sendChatMessage } from '../../client/apps/stories/chat/sending'
import { restoreSession, restoreState } from '../../client/apps/stories/shell/phone'
import '../../client/apps/stories/shell/services'
import { useUnfinishedMove } from '../../client/apps/stories/shell/unfinishedMove'
import { isNative } from '../../client/core/platform/app'
import { quietly } from '../../client/core/platform/jobs'
import { isRecord, listOf } from '../../client/core/platform/outside'
import { isMoveUnfinished, setMode } from '../../client/core/session/modes'
import { clearBrokenMove } from '../../client/core/session/moveLock'
import { type Auth, AuthProvider, useAuth } from '../../client/core/session/profile'
import { recoverDiary } from '../../client/core/session/recoverDiary'
import {
  getToken,
  isShownOtherFamily,
  ownerOfToken,
  sessionChanges,
  setToken,
} from '../../client/core/session/token'
import { all, KINDS, type Kind, metaAll, readAllStores } from '../../client/core/storage/diary'
import { writesBlocked } from '../../client/core/sync/mergeJournal'
import { sendWaiting, startSending } from '../../client/core/sync/occasions'
import { hasPending, readQueue } from '../../client/core/sync/outbox'
import { savePhoto } from '../../client/core/sync/photoQueue'
import { apiWrite, waitForDrain } from '../../client/core/sync/writes'
import { followAccount } from '../../client/diary/connect'
import { isMirrorOf } from '../../client/diary/mirror/copy'
import { mirrorRead, pullChanges, syncStatus } from '../../client/diary/mirror/mirror'
import { finishMove } from '../../client/diary/move/finish'

const DRAIN_MS = 10_000

let auth: Auth | undefined
let lastOwner: string | undefined
sessionChanges.on(() => family.account())

function Profile() {
  auth = useAuth()
  useUnfinishedMove(async () => {})
  return null
}

const family = {
  async open(signIn: () => Promise<string>) {
    if (isNative()) await restoreSession()
    setMode('cloud')
    if (isNative()) await restoreState()
    await clearBrokenMove()
    render(h(AuthProvider, null, h(Profile, null)), document.body)
    startSending()
    followAccount(async () => {})
    if (getToken()) return
    setToken(await signIn())
    await quietly(async () => auth?.reload())
  },
  /** Whose diary is open, or was until somebody signed out. */
  account() {
    lastOwner = ownerOfToken(getToken()) ?? lastOwner
    return lastOwner?.replace('account:', '')
  },
  hasProfile: () => Boolean(auth?.me),
  /** While a diary is on its way to another account, or the family signs out, nobody writes. */
  isMoving: () => isMoveUnfinished() || writesBlocked() || isShownOtherFamily(),
  waitingBytes: () => JSON.stringify(readQueue()).length,
  write: apiWrite,
  /** Writes to the developers, with a photo of so many bytes. */
  async say(id: string, text: string, bytes: number) {
    const photos = bytes > 0 ? [{ blob: new Blob([new Uint8Array(bytes)]), url: '' }] : []
    await sendChatMessage({ id, text, photos })
  },
  /** Takes the way back to an earlier diary that a message offers. */
  async goBack(messageId: string) {
    await recoverDiary(messageId)
    auth?.forgetMe()
    await auth?.reload()
  },
  /** What is to be seen of the diary: nothing of one that a broken-off move has left behind. */
  rows: async (kind: Kind) => ((await isMirrorOf(getToken() ?? '')) ? all(kind) : []),
  /** Nothing before this phone can tell: who changes a plan has seen it. */
  async plans(path: string) {
    const shown = await mirrorRead(path)
    return shown && listOf(await shown.json()).filter(isRecord)
  },
  photograph: () => savePhoto(new Blob(['photo'], { type: 'image/jpeg' })),
  /** Answers whether the app let the family go; it keeps back who still has something to send. */
  async signOut(discard = false) {
    try {
      if (auth) await leaveAccount(auth, { discard })
      return true
    } catch {
      return getToken() === null
    }
  },
  /** Sends what waits and fetches what is new. Answers whether nothing was left to do. */
  async settle() {
    await quietly(async () => auth?.reload())
    // What a move could not clear away yet.
    if (isMoveUnfinished()) await quietly(() => finishMove(async () => true))
    await sendWaiting()
    await quietly(() => waitForDrain(DRAIN_MS))
    // What is sent from now on may be too late for what is fetched.
    const wasPending = hasPending()
    const hasChanged = await pullChanges()
    const isAtRest = !wasPending && !hasPending() && !isMoveUnfinished() && !hasChanged
    return isAtRest && (await syncStatus()).ready === true
  },
  async contents() {
    const stores = await readAllStores()
    return {
      rows: Object.fromEntries(KINDS.map((kind) => [kind, stores.get(kind) ?? []])),
      meta: await metaAll(),
      isStuck: hasPending() || isMoveUnfinished(),
      profile: auth?.me,
    }
  },
}

export type DiaryPage = typeof family

Object.assign(window, { family })
