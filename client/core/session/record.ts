import { pageStore } from '../platform/storage'
import { forgetUnsaved, keeper, noteUnsaved, unsaved } from '../storage/keeping'
import { writeIdentityValue } from '../storage/nativeStore'

export const TOKEN_KEY = 'nuvika:token'
/** When the token was issued, in ms. */
export const ISSUED_KEY = 'nuvika:token.at'
export const MODE_KEY = 'nuvika.mode'

/** Who is signed in on this device, key by key, as the native shell keeps it too. */
export const IDENTITY_KEYS = [
  TOKEN_KEY,
  ISSUED_KEY,
  MODE_KEY,
  'nuvika.chat.token',
  'nuvika.migrating',
  'nuvika.migrating.token',
  'nuvika.merging',
  'nuvika.moved',
] as const

const isIdentityKey = (key: string) => IDENTITY_KEYS.some((own) => own === key)

export type IdentityRecord = {
  version: 1
  generation: number
  values: Partial<Record<string, string>>
  signedOut?: true
}

/** The identity as the native record knows it, whatever becomes of page storage. */
const memory = new Map<string, string>()
let isRestored = false
let signedOut = false
let generation = 0

/** Page storage, with the identity's own keys in safe keeping once they are restored. */
export const identityStore = {
  getItem: (key: string): string | null =>
    isRestored && isIdentityKey(key) ? (memory.get(key) ?? null) : pageStore.getItem(key),
  setItem(key: string, value: string): void {
    if (isRestored && isIdentityKey(key)) memory.set(key, value)
    pageStore.setItem(key, value)
  },
  removeItem(key: string): void {
    memory.delete(key)
    pageStore.removeItem(key)
  },
}

/** Whether the person signed out on this device and nobody has signed in since. */
export const isSignedOut = () => signedOut

/** Under this name page storage notes how it came to know a newer session than the shell's record. */
const IDENTITY = 'identity'
/** `refused`: the service ended the session, and may still find the account by the device. */
const WAYS = ['signed-in', 'guest', 'signed-out', 'refused'] as const
type Way = (typeof WAYS)[number]

let waiting: IdentityRecord | undefined
const keeping = keeper({
  write: () => writeIdentityValue(JSON.stringify(waiting)),
  refused: () => note(signedOut ? 'signed-out' : memory.has(TOKEN_KEY) ? 'signed-in' : 'refused'),
})

const note = (way: Way) => noteUnsaved(IDENTITY, way)

/** What an earlier run did to the session in page storage while the shell could not keep it. */
export function unsavedIdentity(): Way | undefined {
  const way = unsaved()[IDENTITY]
  return WAYS.find((known) => known === way)
}

export const forgetUnsavedIdentity = () => forgetUnsaved([IDENTITY])

/** Writes the identity to the native shell, where there is one that keeps it. A final sign-out leaves a mark. */
export function persistIdentity(signsOut = false, isFinal = signsOut): void {
  if (!isRestored) {
    if (signsOut && tokenAtStart !== undefined) {
      forgetIdentity()
      if (isFinal) note('signed-out')
    }
    return
  }
  if (signsOut) forgetIdentity()
  // An app that ends before the shell has it would start with the refused session, and know its profile no more.
  if (signsOut && !isFinal) note('refused')
  signedOut = isFinal || (signedOut && !memory.has(TOKEN_KEY))
  generation++
  waiting = {
    version: 1,
    generation,
    values: Object.fromEntries(IDENTITY_KEYS.flatMap((key) => entryOf(key, memory.get(key)))),
    ...(signedOut && { signedOut }),
  }
  keeping.save(IDENTITY)
}

const entryOf = (key: string, value: string | undefined) =>
  value === undefined ? [] : [[key, value] as const]

/** Drops everything but the mode, which says what kind of diary this device had. */
export function forgetIdentity() {
  for (const key of IDENTITY_KEYS) if (key !== MODE_KEY) identityStore.removeItem(key)
}

/** Ends when the shell has been given the newest identity. */
export const identityWritten = (): Promise<void> => keeping.tried()

/** The token in page storage when the shell's record could not be read; `undefined` while it can. */
let tokenAtStart: string | null | undefined

/** A start that could not read the shell's record: whoever signs in or out now must be known to the next one. */
export function workWithoutRecord() {
  isRestored = false
  tokenAtStart = pageStore.getItem(TOKEN_KEY)
}

/**
 * Notes a new token for the next start while there is no record. One that the app got by itself, for a new
 * account or in exchange for an older token, never takes the place of the session that the shell remembers.
 */
export function noteToken(isOwnDoing: boolean) {
  if (isRestored || tokenAtStart === undefined) return
  const before = unsavedIdentity()
  const isGuest = isOwnDoing && (before === 'guest' || (!before && !tokenAtStart))
  note(isGuest ? 'guest' : 'signed-in')
}

/** From here on the identity is what the store holds now, and every change reaches the shell. */
export function finishRestore(from: { generation: number; signedOut: boolean }) {
  const values = IDENTITY_KEYS.flatMap((key) => entryOf(key, identityStore.getItem(key) ?? undefined))
  for (const [key, value] of values) memory.set(key, value)
  generation = from.generation
  signedOut = from.signedOut
  isRestored = true
}
