/*
 * Settles at the start which session the app has, out of three sources: the record in the phone's
 * native store, what the page still holds, and the account of the diary database. A valid record
 * wins unless the page notes a newer change that the phone could not take; without a record, the
 * page, an older entry and the diary are weighed and the result is written as the first record.
 * restoreIdentity has to finish before other code reads the identity. On failure it falls back to
 * working without a record and passes the error on. The device id in secure storage helps to judge
 * whether an older entry was made here.
 */
import { newUuid } from '../platform/app'
import { askPhone } from '../platform/native/ask'
import { isRecord, parseJson } from '../platform/outside'
import { safeRemove } from '../platform/storage'
import { apiUrl } from '../request/hosts'
import { durableAvailable, readIdentityValue } from '../storage/nativeStore'
import {
  finishRestore,
  forgetIdentity,
  forgetUnsavedIdentity,
  IDENTITY_KEYS,
  type IdentityRecord,
  ISSUED_KEY,
  identityStore,
  identityWritten,
  MODE_KEY,
  persistIdentity,
  TOKEN_KEY,
  unsavedIdentity,
  workWithoutRecord,
} from './record'
import { RecoveryError } from './recovery'
import { LOCAL_TOKEN, ownerOfToken } from './token'

/**
 * The same key under which the profile is cached for the screens. It is removed whenever the token
 * may change its account, so that nobody sees another family's profile.
 */
const PROFILE_KEY = 'nuvika.me'
const VERIFY_LIMIT_MS = 8_000

/** What the diary database tells about the account it belongs to. */
export type DiaryAccount = {
  /** `local`, or `cloud:` and the id of the space. */
  owner: () => Promise<string | null>
  /** The token under which the account was last mirrored. */
  token: () => Promise<string | null>
}

/**
 * Stands for no answer at all, which must not be mixed up with null, the answer that there is no
 * account.
 */
const SILENT: unique symbol = Symbol('silent')

const noDiary: DiaryAccount = { owner: async () => null, token: async () => null }

/** Brings the identity back from the native store before anything reads it. False on a shell without one. */
export async function restoreIdentity(diary: DiaryAccount = noDiary): Promise<boolean> {
  if (!durableAvailable()) return false
  try {
    await restore(diary)
    return true
  } catch (error) {
    workWithoutRecord()
    throw error
  }
}

async function restore(diary: DiaryAccount) {
  const { value, legacy } = await readIdentityValue()
  // A record that cannot be read throws instead of counting as missing; otherwise the steps below
  // would write a new one over it.
  const record = value && !legacy ? readRecord(value) : undefined
  const unsaved = newerSession(record)
  if (record && !unsaved) {
    takeRecord(record)
    finishRestore({ generation: record.generation, signedOut: record.signedOut ?? false })
    forgetUnsavedIdentity()
    return
  }
  // Here `value` is a legacy entry or empty, since a real record would have been parsed. A sign-in
  // or sign-out noted by the page is newer than legacy entry and diary, so neither is asked then.
  if (!record && (!unsaved || unsaved === 'guest')) await settleWithoutRecord(value, diary)
  finishRestore({ generation: record?.generation ?? 0, signedOut: false })
  persistIdentity(unsaved === 'signed-out')
  await identityWritten()
}

/** What an earlier run did to the session while the native store could not take it. */
function newerSession(record: IdentityRecord | undefined) {
  const unsaved = unsavedIdentity()
  // The page never had room for the token.
  if (unsaved === 'signed-in' && !identityStore.getItem(TOKEN_KEY)) return undefined
  // A guest account made while the phone was locked must not displace a remembered family. With a
  // token in the record the guest is ignored; with no token, or after a sign-out, it stands.
  const isRemembered = !!record?.values[TOKEN_KEY] && !record.signedOut
  return unsaved === 'guest' && isRemembered ? undefined : unsaved
}

function readRecord(text: string): IdentityRecord {
  const record: unknown = JSON.parse(text)
  if (!isIdentityRecord(record)) throw new RecoveryError('identity_invalid', 'Unsupported identity record')
  return record
}

function isIdentityRecord(record: unknown): record is IdentityRecord {
  if (!isRecord(record)) return false
  const { version, values, generation, signedOut } = record
  return (
    version === 1 &&
    Number.isSafeInteger(generation) &&
    Number(generation) >= 0 &&
    isRecord(values) &&
    Object.values(values).every((value) => typeof value === 'string') &&
    (signedOut === undefined || typeof signedOut === 'boolean')
  )
}

function takeRecord({ values, signedOut }: IdentityRecord) {
  // Must run before the loop, which overwrites the token that is compared here. A missing token is
  // null on one side and undefined on the other, and the two count as equal.
  if (signedOut || values[TOKEN_KEY] !== (identityStore.getItem(TOKEN_KEY) ?? undefined))
    safeRemove(PROFILE_KEY)
  for (const key of IDENTITY_KEYS) {
    const value = values[key]
    // What the record lacks is removed, or a value left in the page would mix with the restored
    // identity.
    if (value === undefined) identityStore.removeItem(key)
    else identityStore.setItem(key, value)
  }
  if (signedOut) forgetIdentity()
}

/** The first start with a native record: an older build's session, the page's, or the diary's own. */
async function settleWithoutRecord(legacy: string | undefined, diary: DiaryAccount) {
  const owner = await answerOf(diary.owner())
  if (owner === 'local' && !identityStore.getItem(TOKEN_KEY)) {
    signInAs(LOCAL_TOKEN, 'local')
    return
  }
  if (legacy) await takeLegacy(legacy)

  // Read after takeLegacy, which may just have stored a token.
  const token = identityStore.getItem(TOKEN_KEY)
  // A diary that was silent about its owner is not asked again, which spares the start a second
  // wait.
  const mirrored = owner === SILENT ? SILENT : await answerOf(diary.token())
  if (mirrored === SILENT) {
    // The page's own session is good enough without the diary, but a guest might hide the real
    // owner, so that case fails and nothing is recorded.
    if (token && unsavedIdentity() !== 'guest') return
    throw new RecoveryError('deadline', 'The diary does not tell its account')
  }
  // Two sessions of one account are no conflict, and the page keeps its own. A different owner has
  // to be confirmed by the service before the switch.
  if (!mirrored || (token && ownerOfToken(token) === ownerOfToken(mirrored))) return
  await verifyOwner(mirrored)
  signInAs(mirrored, 'cloud')
}

/**
 * A failed question and one that takes too long both come out as SILENT.
 */
const answerOf = <Answer>(question: Promise<Answer>) =>
  askPhone(
    question.catch((): typeof SILENT => SILENT),
    SILENT,
  )

function signInAs(token: string, mode: 'local' | 'cloud') {
  identityStore.setItem(TOKEN_KEY, token)
  identityStore.setItem(MODE_KEY, mode)
  safeRemove(PROFILE_KEY)
}

async function takeLegacy(text: string) {
  const { token, at, dev } = readLegacy(text)
  if (typeof token !== 'string' || !token || token === LOCAL_TOKEN) {
    throw new RecoveryError('identity_invalid', 'Invalid legacy session')
  }
  const issuedAt = typeof at === 'number' ? at : 0
  // A missing or garbled time counts as 0. An entry issued at 200 beats a page at 100; equal times
  // leave the page as it is.
  const isNewer = issuedAt > (Number(identityStore.getItem(ISSUED_KEY)) || 0)
  // The type check keeps an entry without a device from matching an unknown device id, as both
  // would be undefined.
  const isOwn = typeof dev === 'string' && dev === (await deviceId())
  const isPageOlder = unsavedIdentity() === 'guest' || (isOwn && isNewer)
  if (identityStore.getItem(TOKEN_KEY) && !isPageOlder) return
  signInAs(token, 'cloud')
  identityStore.setItem(ISSUED_KEY, String(issuedAt))
}

function readLegacy(text: string): { token?: unknown; at?: unknown; dev?: unknown } {
  const value = parseJson(text)
  // Text that is no JSON object is taken as the bare token.
  return typeof value === 'object' && value !== null ? { ...value } : { token: text }
}

/** Asks the service whether the diary's token still opens the account it was given for. */
async function verifyOwner(token: string) {
  // Cookies are left out, so the answer speaks for this token and not for some other session.
  // After the time limit the fetch rejects, and the restore fails with it.
  const answer = await fetch(apiUrl('/me'), {
    headers: { Authorization: `Bearer ${token}` },
    credentials: 'omit',
    signal: AbortSignal.timeout(VERIFY_LIMIT_MS),
  })
  if (!answer.ok) {
    const error = new RecoveryError('identity_verify', 'Stored diary requires verified account recovery')
    error.status = answer.status
    throw error
  }
  const profile: { user?: { id?: unknown } } | null = await answer.json()
  if (!profile?.user?.id || ownerOfToken(token) !== `account:${profile.user.id}`) {
    throw new RecoveryError('identity_owner', 'Recovery account does not own the stored diary')
  }
}

/** This device's own id in secure storage; made when missing, if asked for while someone looks. */
export async function deviceId(create = false): Promise<string | undefined> {
  try {
    const { SecureStorage, KeychainAccess } = await import('../platform/native/secureStorage')
    const known = await askPhone(SecureStorage.get('device', false, false), SILENT)
    if (typeof known === 'string' && known) return known
    // Silence does not mean that there is no id: making one then could replace the id that the
    // phone already has.
    if (known === SILENT || !create || document.hidden) return undefined
    const made = newUuid()
    // Readable from the first unlock on, and never on another device.
    const keeping = SecureStorage.set(
      'device',
      made,
      false,
      false,
      KeychainAccess.afterFirstUnlockThisDeviceOnly,
    )
    return (await askPhone(keeping, SILENT)) === SILENT ? undefined : made
  } catch {
    return undefined
  }
}
