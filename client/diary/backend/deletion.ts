/** Deletes everything that this device keeps of a diary. */

import { clearLocalPhotos } from '../../core/storage/photoFiles'
import { forgetPhotoUrls } from '../../core/storage/photos'
import { dropBackup } from '../backups/files'
import { forgetServerBackups } from '../backups/slots'
import { Refusal, registerHandler } from './router'
import { done } from './rows'

/**
 * The diary itself goes last, so that a deletion that was cut off is seen and can be repeated. Its copies go first: a
 * start that finds one would bring everything back.
 */
registerHandler('DELETE', 'me', async ({ diary }) => {
  if (!(await dropBackup(true))) throw new Refusal(500, 'err.server')
  await forgetServerBackups('all')
  await clearLocalPhotos()
  forgetPhotoUrls()
  diary.wipe()
  return done()
})
