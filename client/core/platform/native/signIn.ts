import { registerPlugin } from '@capacitor/core'

/** What a provider says of a person: its identity token and, where it gives one, the code that proves it. */
export type Credential = { idToken: string; code?: string }

/**
 * Apple's and Google's own sign-in, as the shell offers it. Both reject with the code `CANCELED` when the person
 * changed their mind, and with `FAILED` for anything else.
 */
type SignInPlugin = {
  /** Whether this phone has Google's services (Android). */
  gms: () => Promise<{ ok: boolean }>
  apple: () => Promise<Credential>
  google: (options: { clientId: string } | { serverClientId: string }) => Promise<Credential>
}

export const SignIn = registerPlugin<SignInPlugin>('SignIn')
