/**
 * Copies of a diary that the service keeps for a phone. Secure storage holds what opens each of them, so a new
 * phone finds them, too.
 */

import { isNative, platform } from '../../core/platform/app'
import { quietly } from '../../core/platform/jobs'
import { SecureStorage } from '../../core/platform/native/secureStorage'
import { isRecord, recordOf } from '../../core/platform/outside'
import { readSwitch, safeGet, safeHas, safeRemove, saveSwitch } from '../../core/platform/storage'
import { apiUrl } from '../../core/request/hosts'
import { deviceId } from '../../core/session/identity'
import { getMode, isMigrating } from '../../core/session/modes'
import type { Diary } from '../backend/draft'
import { byText } from '../rules/records'

/** The one copy that older builds knew. */
const OLD_SLOT = 'backup'
const SWITCH = 'nuvika.cloudBackup'
/** What was decided for this phone alone. */
const OWN_SWITCH = 'nuvika.cloudBackupOwn'
const SPACE = 'nuvika.cloudBackupSpace'
const SENT_AT = 'nuvika.cloudBackupAt'
const DIARY_SWITCH = 'cloudBackup.on'
const LIMIT_MS = 5_000

const backupSupported = () => platform() === 'ios'
const backupSlotKey = (device: string, space: string) => `backup:${device}:${space}`
const ownBackupOn = () => readSwitch(OWN_SWITCH) ?? readSwitch(SWITCH) ?? false

async function backupSlotKeys(): Promise<string[]> {
  const keys = await quietly(() => SecureStorage.keys(true))
  return keys?.filter((key) => /^backup(:|$)/.test(key)) ?? []
}

async function readBackupSlot(key = OLD_SLOT): Promise<object | undefined> {
  const slot = await quietly(() => SecureStorage.get(key, false, true))
  return isRecord(slot) ? slot : undefined
}

/** Speaks to the service without saying who asks. */
export async function postJson(path: string, body: object, signal: AbortSignal) {
  const answer = await fetch(apiUrl(path), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal,
  })
  const said: unknown = answer.ok ? await answer.json().catch(() => null) : null
  return { status: answer.status, body: said }
}

/** The latest copy that the service has, as the text of a file; this phone's own before those of others. */
export async function fetchServerBackup(): Promise<string | undefined> {
  if (!backupSupported() || getMode() !== 'local' || isMigrating()) return undefined
  const device = await deviceId()
  const keys = await backupSlotKeys()
  const signal = AbortSignal.timeout(LIMIT_MS)
  const found = (await Promise.all(keys.map((key) => fetchSlot(key, signal)))).flat()

  const own = found.filter(({ key }) => device && key.startsWith(backupSlotKey(device, '')))
  const [latest] = (own.length > 0 ? own : found).sort((a, b) => byText(b.updatedAt, a.updatedAt))
  if (!latest) return undefined
  if (!safeHas(SWITCH)) saveSwitch(SWITCH, true)
  if (!safeHas(OWN_SWITCH)) saveSwitch(OWN_SWITCH, false)
  return latest.data
}

async function fetchSlot(key: string, signal: AbortSignal) {
  const slot = await readBackupSlot(key)
  const answer = slot && (await quietly(() => postJson('/local-backup/fetch', slot, signal)))
  const { data, updatedAt } = recordOf(answer?.body)
  if (typeof data !== 'string' || !data) return []
  return [{ key, data, updatedAt: typeof updatedAt === 'string' ? updatedAt : '' }]
}

/** Lets the service forget the copies of this phone's diary, or of all that it knows of. */
export async function forgetServerBackups(scope: 'diary' | 'all' = 'diary'): Promise<void> {
  if (!isNative()) return
  const device = await deviceId()
  const space = safeGet(SPACE)
  const isOldOneOurs = !backupSupported() || ownBackupOn()
  const ofDiary = [
    ...(isOldOneOurs ? [OLD_SLOT] : []),
    ...(space ? [backupSlotKey(device ?? '', space)] : []),
  ]
  for (const key of scope === 'all' ? await backupSlotKeys() : ofDiary) {
    const slot = await readBackupSlot(key)
    // A line that hangs must not hold up the diary's other writes.
    if (slot) await quietly(() => postJson('/local-backup/forget', slot, AbortSignal.timeout(LIMIT_MS)))
    await quietly(() => SecureStorage.remove(key, true))
  }
  for (const key of [SENT_AT, SPACE, OWN_SWITCH]) safeRemove(key)
}

/** Page storage and the diary both know whether the family wants copies with the service; the page's word counts. */
export async function syncCloudBackupFlag(diary: Pick<Diary, 'meta' | 'setMeta'>): Promise<void> {
  const ofDiary = await diary.meta(DIARY_SWITCH)
  const ofPage = safeGet(SWITCH)
  if (ofPage !== null) {
    if (ofPage !== ofDiary) diary.setMeta(DIARY_SWITCH, ofPage)
  } else if (ofDiary === '1' || ofDiary === '0') saveSwitch(SWITCH, ofDiary === '1')
}
