/** Brings a diary that lived on this phone alone back from its latest copy. */

import { isNative } from '../../core/platform/app'
import { isRecord, listOf } from '../../core/platform/outside'
import { DAY_MS } from '../../core/platform/spans'
import { funnelEvent } from '../../core/reports/funnel'
import { getMode, isMigrating, setMode } from '../../core/session/modes'
import { type DiaryRow, isCloudOwner, KINDS } from '../../core/storage/diary'
import { applyPrefs } from '../../core/theme/prefs'
import { reapplyTheme } from '../../core/theme/theme'
import type { Diary } from '../backend/draft'
import { type BackupFile, newestBackup, readBackup } from './files'
import { fetchServerBackup, syncCloudBackupFlag } from './slots'

/** Puts the copy in the place of an empty diary, or of what is left of an account's. Answers whether there was one. */
export async function restoreBackup(diary: Diary): Promise<boolean> {
  if (!isNative() || getMode() !== 'local' || isMigrating()) return false
  if ((await diary.meta('space')) && !(await isCloudOwner(diary.meta))) return false

  const inFile = ownDiary(await newestBackup())
  const source = inFile ? 'file' : 'cloud'
  const copy = inFile ?? ownDiary(readBackup(await fetchServerBackup()))
  if (!copy) return false

  diary.wipe()
  for (const kind of KINDS) for (const row of rowsIn(copy.rows[kind])) diary.put(kind, row)
  for (const [key, value] of Object.entries(copy.meta)) diary.setMeta(key, value)
  diary.setMeta('owner', 'local')
  diary.setMeta('backup.restores', (Number(copy.meta['backup.restores']) || 0) + 1)
  await syncCloudBackupFlag(diary)

  diary.afterwards(() => setMode('local'))
  diary.afterwards(() => isRecord(copy.prefs) && applyPrefs(copy.prefs).theme && reapplyTheme())
  diary.afterwards(() => {
    console.info('Дневник восстановлен из копии от', copy.savedAt)
    funnelEvent(`backup-restore-${source}-${ageOf(copy.savedAt)}`)
  })
  return true
}

/** Copies of an account's diary are of no use: the service has it. */
const ownDiary = (copy: BackupFile | undefined) =>
  String(copy?.meta.owner).startsWith('cloud:') ? undefined : copy

/** One broken row must not cost the others. */
const rowsIn = (list: unknown): DiaryRow[] =>
  listOf(list).filter((row): row is DiaryRow => isRecord(row) && typeof row.id === 'string')

function ageOf(savedAt: string) {
  const ageMs = Date.now() - Date.parse(savedAt)
  if (ageMs < DAY_MS) return '1d'
  return ageMs < 7 * DAY_MS ? '7d' : 'old'
}
