import { useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import type { Credential } from '../../../core/platform/native/signIn'
import { recordOf } from '../../../core/platform/outside'
import { ApiError } from '../../../core/request/errors'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { useAuth } from '../../../core/session/profile'
import { translate } from '../../../core/text/catalogue'
import { useLatest } from '../../../kit/latest'
import { storyErrorText } from '../content/errorText'
import { send } from '../content/send'
import { restoreSession } from './accountRestore'
import { useAttempts } from './attempts'
import { TRANSFER_CODE } from './codes'
import { useEmailCooldown } from './cooldown'
import { validEmail } from './emails'
import { pendingEmail, savePendingEmail } from './pendingCode'
import { isSignInCanceled, type Provider, socialCredential, socialProviders } from './socialSignIn'
import { takeSession, takeSessionByCode } from './takeSession'

/** Signs in to another account, or keeps what was made here; `ask` offers that by itself. */
export type AccountMode = 'login' | 'save' | 'ask'

/** `saved`: the account has an address to sign in with. `in`: another account is open. */
type View = 'pick' | 'email' | 'code' | 'saved' | 'in'

const MAILED_CODE = /^[0-9]{6}$/

/** What the account sheet shows and does, one thing at a time. */
export function useAccountSheet(how: AccountMode, onChanged: () => unknown) {
  const isLogin = how === 'login'
  const auth = useAuth()
  const latest = useLatest({ me: auth.me, onChanged })
  const [hasSocial] = useState(() => socialProviders().length > 0)
  const [sentBefore] = useState(() => pendingEmail(isLogin))
  const [view, setView] = useState<View>(sentBefore ? 'code' : hasSocial ? 'pick' : 'email')
  const [email, setEmail] = useState(sentBefore ?? '')
  const [code, setCode] = useState('')
  const { busy, trouble, attempt, forgetTrouble } = useAttempts()
  const cooldown = useEmailCooldown(isLogin ? 'login' : 'link', email)

  async function finish(last: 'saved' | 'in') {
    savePendingEmail()
    // Lists that don't load are no reason to doubt what was done.
    await quietly(() => latest.current.onChanged())
    setView(last)
  }

  async function signIn(session: Promise<void>) {
    await session
    await finish('in')
  }

  /** Gives this account an address to sign in with. False when the code may be one of the family app. */
  async function attachEmail(typed: string): Promise<boolean> {
    let attached = email
    try {
      const { loginEmail } = recordOf(await send('POST', '/me/email/confirm', { code: typed }))
      if (typeof loginEmail === 'string' && loginEmail) attached = loginEmail
    } catch (refusal) {
      // The code may have done its work already, and only the answer got lost.
      if (!(refusal instanceof ApiError) || !(await hasAddress(email))) {
        if (isWrongCode(refusal) && TRANSFER_CODE.test(typed)) return false
        throw refusal
      }
    }
    if (latest.current.me) {
      auth.patchMe((me) => ({ ...me, user: { ...me.user, loginEmail: attached } }))
    } else await quietly(() => auth.reload())
    setEmail(attached)
    return true
  }

  const hasAddress = async (address: string) =>
    (await quietly(() => auth.reload({ quiet: true })))?.user.loginEmail === address

  return {
    view,
    hasSocial,
    busy,
    trouble,
    email,
    code,
    /** How long the address has to wait for its next code. */
    waitSeconds: cooldown.seconds,
    typeEmail: setEmail,
    typeCode(typed: string) {
      setCode(typed)
      forgetTrouble()
    },
    goTo(next: 'pick' | 'email') {
      forgetTrouble()
      if (view === 'code') savePendingEmail()
      setView(next)
    },
    sendCode() {
      if (cooldown.seconds > 0) return
      return attempt(async () => {
        const address = validEmail(email)
        if (!address) throw new Error(translate('err.emailBad'))
        if (!isLogin) await ensureDeviceAccount()
        await send('POST', isLogin ? '/auth/email/login' : '/me/email/start', { email: address })
        cooldown.start()
        setEmail(address)
        setCode('')
        savePendingEmail({ email: address, login: isLogin })
        setView('code')
      }, errorText)
    },
    checkCode: (typed: string) =>
      attempt(async (options) => {
        if (!isLogin && MAILED_CODE.test(typed) && (await attachEmail(typed))) return finish('saved')
        if (!isLogin && !TRANSFER_CODE.test(typed)) throw new Error(translate('err.badCode'))
        await signIn(takeSessionByCode(auth, typed, options))
      }, errorText),
    restore: (userId: string) =>
      attempt((options) => signIn(takeSession(auth, () => restoreSession(userId), options)), errorText),
    signInWith(provider: Provider) {
      // Chosen once, also when the family is asked something before it is used.
      let credential: Credential | undefined
      return attempt(async (options) => {
        credential ??= await socialCredential(provider)
        const request = () => send('POST', '/auth/social', { provider, ...credential, swap: true })
        await signIn(takeSession(auth, request, options))
      }, socialErrorText)
    },
  }
}

const isWrongCode = (error: unknown) =>
  error instanceof ApiError && (error.status === 400 || error.status === 410)

const errorText = (error: unknown) =>
  error instanceof Error && !(error instanceof ApiError) ? error.message : storyErrorText(error)

function socialErrorText(error: unknown): string | undefined {
  if (isSignInCanceled(error)) return undefined
  return error instanceof ApiError ? storyErrorText(error) : translate('err.socialFailed')
}
