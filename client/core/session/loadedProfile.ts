import { createStore } from '../platform/store'

/** What the service answered about the account of a session, and when it was asked on the steady clock. */
export type LoadedProfile = { session: string | null; answer: unknown; askedAt: number }

/** The newest one, for what follows the account. */
export const loadedProfile = createStore<LoadedProfile | undefined>(undefined)
