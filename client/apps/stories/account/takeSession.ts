/**
 * The one way to another session. What was made on this device comes along, and neither a lost answer nor a killed
 * app can leave a story behind: from the new token on, both sessions are noted until the new one is open.
 */

import { inTurn, pause, quietly, singleFlight } from '../../../core/platform/jobs'
import { recordOf } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'
import { ApiError, unreadableAnswer } from '../../../core/request/errors'
import { forgetAccount, stopPush } from '../../../core/session/ending'
import { noteLeft } from '../../../core/session/leftAccounts'
import { setCloudUnlessLocal } from '../../../core/session/modes'
import type { Auth, Me } from '../../../core/session/profile'
import {
  awaitIdentity,
  getToken,
  LOCAL_TOKEN,
  ownerOfToken,
  sessionChanges,
  setToken,
  tokenIn,
} from '../../../core/session/token'
import { writesBlocked } from '../../../core/sync/mergeJournal'
import { translate } from '../../../core/text/catalogue'
import { importKidsFromDiary } from '../content/cast'
import { withRetry } from '../content/retry'
import { send } from '../content/send'
import { adoptDeviceStories } from '../content/writes'
import { orderNote } from '../order/note'
import { forgetAnswers, forgetFamily, sendBelongings, takeBelongingsAlong } from './belongings'
import { SIGN_IN } from './notes'
import { savePendingEmail } from './pendingCode'

type Session = Pick<Auth, 'me' | 'reload' | 'forgetMe'>

/** From one session to another. */
type Change = {
  token: string
  old: string | null
  /** The old account is this device's alone: its stories come along. */
  moves: boolean
  /** The code that was spent for the new session. */
  code?: string
  /** The new session is open, and only what came to the old account meanwhile has to follow. */
  isOpen?: boolean
}

const underWay = savedStore<Change | undefined>(SIGN_IN, soundChange, undefined)

function soundChange(stored: unknown): Change | undefined {
  const { token, old, moves, code, isOpen } = recordOf(stored)
  if (typeof token !== 'string') return undefined
  return {
    token,
    old: typeof old === 'string' ? old : null,
    moves: moves === true,
    ...(typeof code === 'string' && { code }),
    ...(isOpen === true && { isOpen }),
  }
}

type Options = {
  /** A code that can be spent only once: the same one again goes on where the last try stopped. */
  code?: string
  /** The new session is kept, and the profile not loaded yet. */
  onStored?: () => Promise<unknown>
}

const oneByOne = inTurn()

/** Goes over to the session whose token `signIn` answers with. Rejects with the error to show. */
export const takeSession = (
  auth: Session,
  signIn: () => Promise<unknown>,
  { code, onStored }: Options = {},
): Promise<void> =>
  oneByOne(async () => {
    if (writesBlocked()) throw new ApiError(423, translate('err.server'))
    if (!isOpenBy(code)) await open(auth, startedWith(code) ?? (await begin(auth, signIn, code)))
    await quietly(() => onStored?.())
    await loadProfile(auth)
  })

/** The same by a code: of the family app, or one that was mailed. */
export const takeSessionByCode = (auth: Session, code: string) =>
  takeSession(auth, () => send('POST', '/auth/transfer/claim', { code, swap: true }), { code })

/** Goes on with a change that a killed app or a lost answer has broken off. Answers whether another session is open. */
export const finishSession = (auth: Session): Promise<boolean> =>
  oneByOne(async () => {
    const change = underWay.get()
    if (change?.isOpen) void moveRest(change)
    if (!change || change.isOpen || writesBlocked()) return false
    await open(auth, change)
    await loadProfile(auth)
    return true
  })

/** The diary has taken the family to another account, and its stories along. */
export function followDiary(old: string, token: string) {
  const rest = { token, old, moves: true, isOpen: true }
  underWay.set(rest)
  void moveRest(rest)
}

/** What was spent in this run, and for whose session. */
let spent: { code?: string; token?: string } = {}
sessionChanges.on(() => {
  spent = {}
})

/** The change may have gone on by itself, while the code was still to be seen. */
const isOpenBy = (code: string | undefined) =>
  code !== undefined && spent.code === code && isSameAccount(spent.token, getToken())

function startedWith(code: string | undefined): Change | undefined {
  const change = underWay.get()
  return code && change?.code === code && !change.isOpen ? change : undefined
}

async function begin(auth: Session, signIn: () => Promise<unknown>, code?: string): Promise<Change> {
  // Nobody but the profile knows whose stories these are, and a code can't be given back.
  const me = await profileOf(auth)
  const old = getToken()
  if (old) await sendBelongings()
  const token = tokenIn(await signIn())
  const change = { token, old, moves: !isFamilys(me), ...(code && { code }) }
  underWay.set(change)
  return change
}

/** Nobody, without a session or with a refused one. */
const profileOf = async (auth: Session) => (getToken() ? (auth.me ?? (await auth.reload())) : null)

const isSameAccount = (one: string | null | undefined, other: string | null) =>
  one === other || (ownerOfToken(one) !== undefined && ownerOfToken(one) === ownerOfToken(other))

/** Other phones of the family open the same account: nothing may be taken out of it. */
const isFamilys = (me: Me | null) => me !== null && (me.babies.length > 0 || me.shared === true)

async function open(auth: Session, change: Change) {
  const { token } = change
  // After a refused session, this device may have begun an account of its own.
  const me = await profileOf(auth)
  const old = getToken() ?? change.old
  const moves = me ? !isFamilys(me) : change.moves
  const isOther = old && old !== LOCAL_TOKEN && !isSameAccount(old, token)
  if (isOther && moves) {
    await moveStories(old, token)
    await quietly(() => takeBelongingsAlong(old, token))
    forgetAnswers()
    await forgetAccount()
  } else if (isOther) {
    await stopPush()
    noteLeft()
    await quietly(() => forgetFamily({ endsSession: false }))
  }
  setToken(token)
  savePendingEmail()
  setCloudUnlessLocal(token)
  spent = { code: change.code, token }
  await quietly(awaitIdentity)
  if (!isOther || !moves) return underWay.remove()
  const rest = { ...change, old, isOpen: true }
  underWay.set(rest)
  void moveRest(rest)
}

async function moveStories(old: string, token: string) {
  try {
    await adoptDeviceStories(old, token)
  } catch (error) {
    if (!isRefusal(error)) throw error
    // Without a session to stay in, the new one is all there is.
    if (!getToken()) return
    underWay.remove()
    throw error
  }
}

/** Another try would end the same way, unless the service is busy. */
const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && ![423, 429].includes(error.status)

const LOOK_AGAIN_MS = 6_000

/** What still came to the old account while the session changed follows, and a story that is being written for it. */
const moveRest = singleFlight(async (rest: Change) => {
  const { old } = rest
  while (old && underWay.get() === rest) {
    try {
      await adoptDeviceStories(old, getToken() ?? rest.token)
    } catch (error) {
      // Without an answer, the next start or the next connection goes on.
      if (!isRefusal(error)) return
      break
    }
    if (!orderNote()) break
    await pause(LOOK_AGAIN_MS)
  }
  if (underWay.get() === rest) underWay.remove()
})

/** The parent is signed in by now, whatever the line does: a profile that doesn't come loads by itself. */
async function loadProfile(auth: Session) {
  let me: Me | null
  try {
    me = await auth.reload()
  } catch {
    auth.forgetMe()
    void quietly(async () => takeKids(await withRetry(() => auth.reload())))
    return
  }
  if (!me) throw unreadableAnswer()
  await takeKids(me)
}

/** The children of the family's diary become heroes. */
async function takeKids(me: Me | null) {
  if (me && me.babies.length > 0) await quietly(importKidsFromDiary)
}
