/** Copies of a diary that lives on this phone alone, as files that outlive an emptied web view. */

import { Encoding, Filesystem } from '@capacitor/filesystem'
import { appVersion, isNative } from '../../core/platform/app'
import { inTurn, quietly } from '../../core/platform/jobs'
import { isRecord, parseJson } from '../../core/platform/outside'
import { safeGet, safeRemove, safeSet } from '../../core/platform/storage'
import { getMode, isMigrating } from '../../core/session/modes'
import { BACKUP_FILES, EARLIER_BACKUPS } from '../../core/storage/backupFiles'
import { KINDS, META, readAllStores } from '../../core/storage/diary'
import type { Place } from '../../core/storage/wholeFile'
import { collectSyncedPrefs } from '../../core/theme/prefs'
import { byText } from '../rules/records'
import { isBackupDue, watchChanges } from './due'

/** When the latest copy was written, and into which of the files. */
const WRITTEN_AT = 'nuvika.backupAt'
const WRITTEN_IN = 'nuvika.backupIn'
/** So much text goes over the bridge at once. */
const PIECE_LENGTH = 500_000

export type BackupFile = {
  v: 1
  savedAt: string
  build?: string
  prefs?: unknown
  meta: Record<string, unknown>
  rows: Record<string, unknown>
}

type FileName = keyof typeof BACKUP_FILES
const FILE_NAMES: readonly FileName[] = ['main', 'spare']

const isBackup = (value: unknown): value is BackupFile =>
  isRecord(value) &&
  value.v === 1 &&
  typeof value.savedAt === 'string' &&
  isRecord(value.rows) &&
  isRecord(value.meta) &&
  isRecord(value.meta.space)

/** Nothing for a text that was cut off, or is none of ours. */
export function readBackup(text: string | undefined): BackupFile | undefined {
  const value = parseJson(text)
  return isBackup(value) ? value : undefined
}

/** The latest copy that is whole. */
export async function newestBackup(): Promise<(BackupFile & { file: FileName }) | undefined> {
  const copies = await Promise.all(
    FILE_NAMES.map(async (file) => {
      const copy = readBackup(await textOf(BACKUP_FILES[file]))
      return copy ? [{ ...copy, file }] : []
    }),
  )
  return copies.flat().sort((a, b) => byText(b.savedAt, a.savedAt))[0]
}

async function textOf(place: Place): Promise<string | undefined> {
  const file = await quietly(() => Filesystem.readFile({ ...place, encoding: Encoding.UTF8 }))
  return typeof file?.data === 'string' ? file.data : undefined
}

// ---- Writing ----

const inWriteTurn = inTurn()

/** Copies the diary when it has changed. A copy that is cut off leaves the one before it as it was. */
export const writeBackup = (): Promise<void> => inWriteTurn(writeDueBackup)

async function writeDueBackup() {
  if (getMode() !== 'local' || isMigrating() || !isBackupDue()) return
  const allCopied = watchChanges()
  const stores = await readAllStores()
  const meta = Object.fromEntries(stores.get(META)?.map(({ id, value }) => [id, value]) ?? [])
  if (!isRecord(meta.space) || meta.owner !== 'local') return

  const latest = await latestWritten()
  const file = latest?.file === 'main' ? 'spare' : 'main'
  // The clock may have been set back since: the newest copy must still look like it.
  const earliest = latest ? Date.parse(latest.savedAt) + 1 : 0
  const savedAt = new Date(Math.max(Date.now(), earliest || 0)).toISOString()
  const head = { v: 1, savedAt, build: appVersion(), prefs: collectSyncedPrefs(), meta }
  try {
    await writePieces(
      BACKUP_FILES[file],
      piecesOf(
        head,
        KINDS.map((kind) => [kind, stores.get(kind) ?? []]),
      ),
    )
  } catch (error) {
    // Half a copy is of use to nobody, and the disk may be full.
    await quietly(() => Filesystem.deleteFile(BACKUP_FILES[file]))
    throw error
  }
  safeSet(WRITTEN_AT, savedAt)
  safeSet(WRITTEN_IN, file)
  allCopied()
}

/** Page storage knows it without reading the files, unless it was emptied. */
async function latestWritten(): Promise<{ file: FileName; savedAt: string } | undefined> {
  const savedAt = safeGet(WRITTEN_AT)
  const file = FILE_NAMES.find((name) => name === safeGet(WRITTEN_IN))
  return savedAt && file ? { file, savedAt } : newestBackup()
}

/** The text of a copy, row by row: a page that is put aside gets little time at once. */
function* piecesOf(head: object, rows: readonly (readonly [string, readonly object[]])[]): Generator<string> {
  let piece = `${JSON.stringify(head).slice(0, -1)},"rows":{`
  for (const [index, [kind, list]] of rows.entries()) {
    piece += `${index > 0 ? ',' : ''}"${kind}":[`
    for (const [place, row] of list.entries()) {
      piece += `${place > 0 ? ',' : ''}${JSON.stringify(row)}`
      if (piece.length < PIECE_LENGTH) continue
      yield piece
      piece = ''
    }
    piece += ']'
  }
  yield `${piece}}}`
}

async function writePieces(place: Place, pieces: Iterable<string>) {
  let isBegun = false
  for (const data of pieces) {
    const piece = { ...place, data, encoding: Encoding.UTF8 }
    if (isBegun) await Filesystem.appendFile(piece)
    else await Filesystem.writeFile({ ...piece, recursive: true })
    isBegun = true
  }
}

// ---- Deleting ----

/** Deletes the copies, with those of earlier diaries if asked for. Answers whether none of them is left. */
export async function dropBackup(withEarlier = false): Promise<boolean> {
  if (!isNative()) return true
  return inWriteTurn(async () => {
    watchChanges()()
    const places: Place[] = FILE_NAMES.map((file) => BACKUP_FILES[file])
    for (const place of places) await quietly(() => Filesystem.deleteFile(place))
    if (withEarlier) {
      await quietly(() => Filesystem.rmdir({ ...EARLIER_BACKUPS, recursive: true }))
      places.push(EARLIER_BACKUPS)
    }
    safeRemove(WRITTEN_AT)
    safeRemove(WRITTEN_IN)
    const left = await Promise.all(places.map((place) => quietly(() => Filesystem.stat(place))))
    return left.every((file) => file === undefined)
  })
}
