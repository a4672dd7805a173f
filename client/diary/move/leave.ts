/** Clears away what a diary leaves behind when it has moved: in its old account, and on this device. */

import { inTime, quietly, tryAll } from '../../core/platform/jobs'
import { deleteAccountByToken } from '../../core/session/chatToken'
import { setMoved } from '../../core/session/modes'
import { unregisterPush } from '../../core/session/push'
import { awaitIdentity, getToken } from '../../core/session/token'
import { diaryOwner, wipeDiary } from '../../core/storage/diary'
import { delLocalPhoto, listLocalPhotos } from '../../core/storage/photoFiles'
import { forgetPhotoUrls } from '../../core/storage/photos'
import { clearMergeJournal, readMergeJournal } from '../../core/sync/mergeJournal'
import { enqueuePhotos } from '../../core/sync/photoQueue'
import { translate } from '../../core/text/catalogue'
import { runSerialized } from '../backend/router'
import { forgetWords } from '../backend/search/words'
import { dropBackup } from '../backups/files'
import { forgetServerBackups } from '../backups/slots'
import { isMirrorOf } from '../mirror/copy'
import { dumpDiary, photosOfDump } from './dump'

const PUSH_LIMIT_MS = 4_000

/** Can be repeated until it is done: the note of the move goes last. `session` is one that the family has left. */
export async function leaveDiary(session?: string): Promise<void> {
  const journal = await quietly(readMergeJournal)
  const from = session ?? journal?.from
  if (from) {
    await inTime(
      unregisterPush(from).catch((error) => console.error('Пуш переписки не отвязан:', error)),
      PUSH_LIMIT_MS,
      undefined,
    )
  }
  if (journal?.from && journal.spare) {
    await deleteAccountByToken(journal.from).catch((error) =>
      console.error('Прежний аккаунт не удалён:', error),
    )
  }
  if (!(await cleanupAfterMove())) {
    throw new Error(translate('err.diaryTransfer'), { cause: new Error('Merge cleanup requires recovery') })
  }
  await clearMergeJournal()
  setMoved(false)
}

/** Answers whether nothing of the old diary is on this device any more. */
const cleanupAfterMove = (): Promise<boolean> =>
  runSerialized(async () => {
    // The copy of the new account's diary may have begun already.
    if (await isMirrorOf(getToken() ?? '')) return true
    if ((await diaryOwner()) === 'local') {
      await settleLocalPhotos().catch((error) => console.error('Снимки после переезда не убраны:', error))
    }
    try {
      await quietly(awaitIdentity)
      await wipeDiary()
    } catch (error) {
      console.error('Уборка после переезда не удалась:', error)
      return false
    }
    forgetWords()
    forgetPhotoUrls()
    await tryAll(dropBackup, forgetServerBackups).catch((error) =>
      console.error('Уборка после переезда не удалась:', error),
    )
    return true
  })

/** What the diary names has arrived with it; any other photo still has to. */
async function settleLocalPhotos() {
  const moved = photosOfDump(await dumpDiary())
  const others: string[] = []
  for (const { id } of await listLocalPhotos(moved)) {
    if (moved.has(id)) await delLocalPhoto(id)
    else others.push(id)
  }
  if (others.length > 0) enqueuePhotos(others)
}
