/** Apple's and Google's sign-in for web pages. Their scripts come from their own servers, and may be blocked. */

import { SIGN_IN_IDS } from '../../../../shared/site/site'
import { quietly } from '../../../core/platform/jobs'
import type { Credential } from '../../../core/platform/native/signIn'
import { recordOf } from '../../../core/platform/outside'
import { currentLang } from '../../../core/text/catalogue'

const APPLE_SCRIPT = 'https://appleid.cdn-apple.com/appleauth/static/jsapi/appleid/1/en_US/appleid.auth.js'
const GOOGLE_SCRIPT = 'https://accounts.google.com/gsi/client'

/** The person changed their mind, in Apple's words. */
const CANCELED = ['popup_closed_by_user', 'user_cancelled_authorize']

type AppleAuth = {
  init: (options: { clientId?: string; scope: string; redirectURI: string; usePopup: boolean }) => void
  signIn: () => Promise<{ authorization?: { id_token?: string; code?: string } }>
}
type GoogleAccounts = {
  initialize: (options: {
    client_id?: string
    ux_mode: 'popup'
    callback: (answer: { credential?: string }) => void
  }) => void
  renderButton: (place: HTMLElement, look: Record<string, string | number>) => void
}

declare global {
  interface Window {
    AppleID?: { auth: AppleAuth }
    google?: { accounts: { id: GoogleAccounts } }
  }
}

/** A sign-in that ended without an account, by the same codes as the shell's plugin. */
class SignInError extends Error {
  constructor(readonly code: 'CANCELED' | 'FAILED') {
    super(code)
  }
}

const loading = new Map<string, Promise<void>>()

/** Loads a script once; one that failed to come can be asked for again. */
function loadScriptOnce(address: string): Promise<void> {
  const known = loading.get(address)
  if (known) return known
  const load = new Promise<void>((resolve, reject) => {
    const script = document.createElement('script')
    script.src = address
    script.async = true
    script.onload = () => resolve()
    script.onerror = () => {
      loading.delete(address)
      script.remove()
      reject(new SignInError('FAILED'))
    }
    document.head.append(script)
  })
  loading.set(address, load)
  return load
}

let apple: AppleAuth | undefined

/** Apple's window must open within the tap, so all that it needs has to be there before. */
export async function prepareApple(): Promise<void> {
  await loadScriptOnce(APPLE_SCRIPT)
  if (apple || !window.AppleID) return
  const { auth } = window.AppleID
  auth.init({
    clientId: SIGN_IN_IDS.apple,
    scope: 'email',
    redirectURI: `${location.origin}/`,
    usePopup: true,
  })
  apple = auth
}

export async function signInWithApple(): Promise<Credential> {
  if (!apple) {
    // The next tap may find it there.
    void quietly(prepareApple)
    throw new SignInError('FAILED')
  }
  try {
    const { authorization } = await apple.signIn()
    if (!authorization?.id_token) throw new SignInError('FAILED')
    return { idToken: authorization.id_token, code: authorization.code }
  } catch (failure) {
    const { error } = recordOf(failure)
    throw new SignInError(CANCELED.some((known) => known === error) ? 'CANCELED' : 'FAILED')
  }
}

/** What Google's button does with the account that was chosen. */
let chosen: ((credential: Credential) => void) | undefined
let isGoogleReady = false

/**
 * Draws Google's own button, which alone may open Google's window. Answers how to stop listening to it. Without the
 * script there is no button.
 */
export async function drawGoogleButton(
  place: HTMLElement,
  width: number,
  onChosen: (credential: Credential) => void,
): Promise<() => void> {
  await loadScriptOnce(GOOGLE_SCRIPT)
  const google = window.google?.accounts.id
  if (!google) throw new SignInError('FAILED')
  if (!isGoogleReady) {
    isGoogleReady = true
    google.initialize({
      client_id: SIGN_IN_IDS.google,
      ux_mode: 'popup',
      callback: ({ credential }) => credential && chosen?.({ idToken: credential }),
    })
  }
  chosen = onChosen
  google.renderButton(place, {
    type: 'standard',
    theme: 'outline',
    size: 'large',
    text: 'continue_with',
    shape: 'rectangular',
    width,
    locale: currentLang,
  })
  return () => {
    if (chosen === onChosen) chosen = undefined
  }
}

let pending: Credential | undefined

/** Keeps an account that was chosen with Google's button until it is asked for. */
export function holdGoogleCredential(credential: Credential) {
  pending = credential
}

/** The account that was chosen with Google's button; it counts once. */
export async function takeGoogleCredential(): Promise<Credential> {
  const credential = pending
  pending = undefined
  if (!credential) throw new SignInError('FAILED')
  return credential
}
