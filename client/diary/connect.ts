/**
 * Gives the family's diary on this device to the core. Nothing of it loads before it is asked for something.
 * Imported once the mode is stored: until then a new phone would ask its own diary for an account.
 */

import { connectLocalSide } from '../core/request/localSide'
import { isForDiary } from './mirror/paths'

connectLocalSide({
  covers: isForDiary,
  async respond(url, init) {
    const { dispatchLocal } = await import('./backend/routes')
    return dispatchLocal(url, init)
  },
  async storePhoto(path, photo) {
    const { storeLocalPhoto } = await import('./backend/photos')
    return storeLocalPhoto(path, photo)
  },
})
