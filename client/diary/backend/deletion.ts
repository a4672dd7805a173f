/** Deletes everything that this device keeps of a diary. */

import { clearLocalPhotos } from '../../core/storage/photoFiles'
import { forgetPhotoUrls } from '../../core/storage/photos'
import { dropBackup } from '../backups/files'
import { forgetServerBackups } from '../backups/slots'
import { registerHandler } from './router'
import { done } from './rows'

/**
 * The diary itself goes last, so that a deletion that was cut off is seen and can be repeated. Its copies go first: a
 * start that finds one would bring everything back.
 */
registerHandler('DELETE', 'me', async ({ diary }) => {
  await dropBackup(true)
  await forgetServerBackups('all')
  await clearLocalPhotos()
  forgetPhotoUrls()
  diary.wipe()
  return done()
})
