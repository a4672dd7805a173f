/** Sign-in with Apple and Google: by the shell's plugin on a phone, by the providers' own scripts on the web site. */

import { SIGN_IN_IDS, SITE_HOSTS } from '../../../../shared/site/site'
import { isNative, platform, readInstallStore } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { nativeHas } from '../../../core/platform/native/call'
import { type Credential, SignIn } from '../../../core/platform/native/signIn'
import { recordOf } from '../../../core/platform/outside'
import { joinNames } from '../../../core/text/catalogue'
import { signInWithApple, takeGoogleCredential } from './webSignIn'

export type Provider = 'apple' | 'google'

/** Android phones without Google's services have no such accounts. */
let hasGoogleServices = false

/** The providers that work here. */
export function socialProviders(): Provider[] {
  const offered: Record<Provider, boolean> = isWebSignInAllowed()
    ? { apple: Boolean(SIGN_IN_IDS.apple), google: Boolean(SIGN_IN_IDS.google) }
    : { apple: hasNativeApple(), google: hasNativeGoogle() }
  return (['apple', 'google'] as const).filter((provider) => offered[provider])
}

const hasNativeApple = () => platform() === 'ios' && nativeHas('SignIn', 'apple')

function hasNativeGoogle(): boolean {
  const id = platform() === 'ios' ? SIGN_IN_IDS.googleOnIphone : hasGoogleServices && SIGN_IN_IDS.google
  return Boolean(id) && nativeHas('SignIn', 'google')
}

/** The providers' scripts work on the sites that they know, and on a developer's machine. */
export const isWebSignInAllowed = () =>
  !isNative() && [...SITE_HOSTS, 'localhost'].includes(location.hostname)

/** Finds out whether an Android phone has Google's services; until then Google isn't offered there. */
export async function probeGoogleServices(): Promise<void> {
  if (platform() !== 'android') return
  const answer = await quietly(() => SignIn.gms())
  hasGoogleServices = answer?.ok ?? (await quietly(readInstallStore)) !== 'appGallery'
}

/** Lets the person choose their account. Rejects when they don't, or when it can't be had. */
export async function socialCredential(provider: Provider): Promise<Credential> {
  if (isWebSignInAllowed()) return provider === 'apple' ? signInWithApple() : takeGoogleCredential()
  if (provider === 'apple') return SignIn.apple()
  const { google = '', googleOnIphone = '' } = SIGN_IN_IDS
  return SignIn.google(platform() === 'ios' ? { clientId: googleOnIphone } : { serverClientId: google })
}

/** The person closed or refused the sign-in: there is nothing to tell them. */
export const isSignInCanceled = (error: unknown) => recordOf(error).code === 'CANCELED'

const NAMES: Partial<Record<string, string>> = { apple: 'Apple', google: 'Google' }

/** The providers of an account as people call them: "Apple, Google". */
export const providerNames = (social: string[]) => joinNames(social.map((name) => NAMES[name] ?? name))
