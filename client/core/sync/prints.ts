/** Uploads the copies of photos that were made for printing. */

import { singleFlight } from '../platform/jobs'
import { ApiError } from '../request/errors'
import { apiUrl } from '../request/hosts'
import { getToken } from '../session/token'
import { deletePrint, listPrints, readPrint } from '../storage/photoFiles'
import { photoQueueActive } from '../storage/photos'
import { outcomeOf } from './outcome'
import { sendPhoto } from './photoUpload'
import { isPhotoQueued } from './waitingPhotos'

/** Not again before the next start. */
const refused = new Set<string>()

export const uploadPrints = singleFlight(async (): Promise<void> => {
  if (!photoQueueActive()) return
  for (const id of await listPrints()) {
    // The service takes the print of a photo that it has.
    if (isPhotoQueued(id) || refused.has(id)) continue
    const outcome = await upload(id)
    if (outcome === 'stop') return
    if (outcome === 'done' || outcome === 'drop') await deletePrint(id)
    else refused.add(id)
  }
})

async function upload(id: string) {
  const print = await readPrint(id)
  if (!print) return 'done'
  try {
    await sendPhoto(apiUrl(`/photos/${id}/print`), print, getToken())
    return 'done'
  } catch (error) {
    if (!(error instanceof ApiError)) throw error
    return outcomeOf(error.status, error.code)
  }
}
