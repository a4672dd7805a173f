import { inTurn, quietly } from '../platform/jobs'
import { pageStore, safeGet, safeRemove, safeSet } from '../platform/storage'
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

let waiting: IdentityRecord | undefined
let hasFailed = false
let lastWrite: Promise<void> = Promise.resolve()
const writeInTurn = inTurn()

function writeRecord() {
  lastWrite = writeInTurn(async () => {
    try {
      await writeIdentityValue(JSON.stringify(waiting))
      hasFailed = false
    } catch (error) {
      hasFailed = true
      throw error
    }
  })
  void quietly(() => lastWrite)
}

/** Writes the identity to the native shell, where there is one that keeps it. */
export function persistIdentity(signsOut = false): void {
  if (!isRestored) {
    markUnsaved(signsOut)
    return
  }
  if (signsOut) forgetIdentity()
  signedOut = signsOut || (signedOut && !memory.has(TOKEN_KEY))
  generation++
  waiting = {
    version: 1,
    generation,
    values: Object.fromEntries(IDENTITY_KEYS.flatMap((key) => entryOf(key, memory.get(key)))),
    ...(signedOut && { signedOut }),
  }
  writeRecord()
}

const entryOf = (key: string, value: string | undefined) =>
  value === undefined ? [] : [[key, value] as const]

/** Drops everything but the mode, which says what kind of diary this device had. */
export function forgetIdentity() {
  for (const key of IDENTITY_KEYS) if (key !== MODE_KEY) identityStore.removeItem(key)
}

/** Ends when the shell has the newest identity; a write that failed is tried again first. */
export function identityWritten(): Promise<void> {
  if (hasFailed) writeRecord()
  return lastWrite
}

const UNSAVED_KEY = 'nuvika.identity.unsaved'
const UNSAVED = ['signed-in', 'guest', 'signed-out'] as const
type Unsaved = (typeof UNSAVED)[number]
let tokenAtStart: string | null | undefined

/** A start that could not read the shell's record: whoever signs in or out now must be known to the next one. */
export function workWithoutRecord() {
  isRestored = false
  hasFailed = false
  lastWrite = Promise.resolve()
  tokenAtStart = pageStore.getItem(TOKEN_KEY)
}

function markUnsaved(signsOut: boolean) {
  if (tokenAtStart === undefined) return
  if (signsOut) forgetIdentity()
  const token = pageStore.getItem(TOKEN_KEY)
  if (signsOut) safeSet(UNSAVED_KEY, 'signed-out' satisfies Unsaved)
  else if (token && token !== tokenAtStart) safeSet(UNSAVED_KEY, 'signed-in' satisfies Unsaved)
}

/** An account that the app made by itself must not take the place of the one the shell remembers. */
export function markGuest() {
  if (tokenAtStart === null && unsavedIdentity() === 'signed-in')
    safeSet(UNSAVED_KEY, 'guest' satisfies Unsaved)
}

/** What a run without the shell's record did to the identity in page storage. */
export function unsavedIdentity(): Unsaved | undefined {
  const mark = safeGet(UNSAVED_KEY)
  return UNSAVED.find((known) => known === mark)
}

/** From here on the identity is what the store holds now, and every change reaches the shell. */
export function finishRestore(from: { generation: number; signedOut: boolean }) {
  const values = IDENTITY_KEYS.flatMap((key) => entryOf(key, identityStore.getItem(key) ?? undefined))
  for (const [key, value] of values) memory.set(key, value)
  generation = from.generation
  signedOut = from.signedOut
  isRestored = true
}

/** The shell has what an earlier run could not give it. */
export const clearUnsaved = () => safeRemove(UNSAVED_KEY)
