/**
 * The one way to another session. What was made on this device comes along, and neither a lost answer nor a killed
 * app can leave a story behind: from the new token on, both sessions are noted until the new one is open.
 */

import { inTime, inTurn, pause, quietly, singleFlight } from '../../../core/platform/jobs'
import { listOf, recordOf } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'
import { ApiError, unreadableAnswer } from '../../../core/request/errors'
import { onTheWayTo } from '../../../core/request/telling'
import { forgetAccount, forgetProfile, stopPush } from '../../../core/session/ending'
import { noteLeft } from '../../../core/session/leftAccounts'
import { setCloudUnlessLocal } from '../../../core/session/modes'
import { type Auth, type Me, openerOf } from '../../../core/session/profile'
import {
  awaitIdentity,
  getToken,
  isSameAccount,
  LOCAL_TOKEN,
  newestSession,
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
import { WouldLose } from './losses'
import { SIGN_IN } from './notes'
import { savePendingEmail } from './pendingCode'

type Session = Pick<Auth, 'me' | 'reload' | 'forgetMe'>

/** From one session to another. */
type Change = {
  token: string
  old: string | null
  /** Nobody but this device opens the old account: its stories come along. */
  moves: boolean
  /** The code that was spent for the new session. */
  code?: string
  /** The new session is open, and only the rests have to follow. */
  isOpen?: boolean
  rests: Rest[]
}

/** What still came to an old account while its stories moved belongs to the account of `token`. */
type Rest = { old: string; token: string }

const underWay = savedStore<Change | undefined>(SIGN_IN, soundChange, undefined)

function soundChange(stored: unknown): Change | undefined {
  const { token, old, moves, code, isOpen, rests } = recordOf(stored)
  if (typeof token !== 'string') return undefined
  return {
    token,
    old: typeof old === 'string' ? old : null,
    moves: moves === true,
    ...(typeof code === 'string' && { code }),
    ...(isOpen === true && { isOpen }),
    // Earlier versions noted one, as the old session of an open change.
    rests: [...listOf(rests), ...(isOpen === true ? [{ old, token }] : [])].filter(isRest),
  }
}

const isRest = (rest: unknown): rest is Rest =>
  typeof Object(rest).old === 'string' && typeof Object(rest).token === 'string'

type Options = {
  /** A code that can be spent only once: the same one again goes on where the last try stopped. */
  code?: string
  /** The new session is kept, and the profile not loaded yet. */
  onStored?: () => Promise<unknown>
  /** The family has been told what only this device has, and gives it up. */
  discard?: boolean
}

const oneByOne = inTurn()

/**
 * Goes over to the session whose token `signIn` answers with. Rejects with the error to show, or with `WouldLose`
 * before anything has been asked for.
 */
export const takeSession = (
  auth: Session,
  signIn: () => Promise<unknown>,
  options: Options = {},
): Promise<void> =>
  oneByOne(async () => {
    if (writesBlocked()) throw new ApiError(423, translate('err.server'))
    if (!isOpenBy(options.code)) {
      const started = startedWith(options.code)
      await open(auth, started ? await leftAnew(auth, started) : await begin(auth, signIn, options))
    }
    await quietly(() => options.onStored?.())
    await loadProfile(auth)
  })

/** The same by a code: of the family app, or one that was mailed. */
export const takeSessionByCode = (auth: Session, code: string, options: Options = {}) =>
  takeSession(auth, () => send('POST', '/auth/transfer/claim', { code, swap: true }), { ...options, code })

/** Goes on with a change that a killed app or a lost answer has broken off. Answers whether another session is open. */
export const finishSession = (auth: Session): Promise<boolean> =>
  oneByOne(async () => {
    const change = underWay.get()
    void moveRests()
    if (!change || change.isOpen || writesBlocked()) return false
    await open(auth, await leftAnew(auth, change))
    await loadProfile(auth)
    return true
  })

/** The diary has taken the family to another account, and its stories along. */
export function followDiary(old: string, token: string) {
  followUp(restsAfter(underWay.get()?.rests ?? [], old, token))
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

async function begin(auth: Session, signIn: () => Promise<unknown>, { code, discard }: Options) {
  // Before a code is spent, which can't be given back.
  const left = await leftNow(auth)
  const losses = left ? await sendBelongings({ comeAlong: left.moves }) : []
  if (losses.length > 0 && !discard) throw new WouldLose(losses)
  const token = tokenIn(await signIn())
  const { rests = [] } = underWay.get() ?? {}
  const change: Change = { token, ...(left ?? { old: null, moves: false }), ...(code && { code }), rests }
  underWay.set(change)
  return change
}

/** The session that is open, if any, and whether its account may be emptied: only what nobody else opens. */
async function leftNow(auth: Session): Promise<Pick<Change, 'old' | 'moves'> | undefined> {
  if (!getToken()) return undefined
  // Another page may have saved it since.
  const me = ['device', 'unknown'].includes(openerOf(auth.me)) ? await auth.reload({ quiet: true }) : auth.me
  return getToken() ? { old: getToken(), moves: openerOf(me) === 'device' } : undefined
}

/** After a broken-off change this device may have begun an account of its own, or saved the one it had. */
const leftAnew = async (auth: Session, change: Change): Promise<Change> => ({
  ...change,
  ...(await leftNow(auth)),
})

async function open(auth: Session, begun: Change) {
  const change = getToken() === begun.old ? begun : await leftAnew(auth, begun)
  const { token, old, moves } = change
  const isOther = old && old !== LOCAL_TOKEN && !isSameAccount(old, token)
  if (isOther && moves) {
    await moveStories(change, old)
    await quietly(() => takeBelongingsAlong(old, token))
    forgetAnswers()
    await forgetAccount()
  } else if (isOther) {
    await stopPush()
    noteLeft()
    await quietly(() => forgetFamily({ endsSession: false }))
  }
  setToken(token)
  // Until now, a profile that was on its way was taken for that of the open account.
  if (isOther) forgetProfile()
  savePendingEmail()
  setCloudUnlessLocal(token)
  spent = { code: change.code, token }
  await quietly(awaitIdentity)
  followUp(isOther && moves ? restsAfter(change.rests, old, token) : change.rests)
}

async function moveStories({ token, rests }: Change, old: string) {
  try {
    await adoptDeviceStories(old, token)
  } catch (error) {
    if (!isRefusal(error)) throw error
    // Without a session to stay in, the new one is all there is.
    if (!getToken()) return
    followUp(rests)
    throw error
  }
}

/** Another try would end the same way, unless the service is busy. */
const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && ![423, 429].includes(error.status)

const LOOK_AGAIN_MS = 6_000

/** What has to follow once an account has moved into another: also what was on its way into the old one. */
const restsAfter = (rests: Rest[], old: string, token: string): Rest[] => [
  ...rests.map((rest) => (isSameAccount(rest.token, old) ? { ...rest, token } : rest)),
  { old, token },
]

/** No session is about to change any more, but these rests have to follow. */
function followUp(rests: Rest[]) {
  if (rests.length === 0) return underWay.remove()
  underWay.set({ token: getToken() ?? '', old: null, moves: false, isOpen: true, rests })
  void moveRests()
}

/** A story that is being written for an old account follows as well. */
const moveRests = singleFlight(async () => {
  for (let change = underWay.get(); change?.isOpen; change = underWay.get()) {
    const late = onTheWayTo(change.rests.map(({ old }) => old))
    for (const { old, token } of change.rests) {
      try {
        await adoptDeviceStories(old, newestSession(token))
      } catch (error) {
        // Without an answer, the next start or the next connection goes on.
        if (!isRefusal(error)) return
      }
    }
    if (underWay.get() !== change) continue
    if (late.length > 0) await inTime(Promise.allSettled(late), LOOK_AGAIN_MS, undefined)
    else if (orderNote()) await pause(LOOK_AGAIN_MS)
    else return underWay.remove()
  }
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
