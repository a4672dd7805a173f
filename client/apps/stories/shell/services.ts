import { startFlags } from '../../../core/platform/flagUpdates'
import { launchEvent } from '../../../core/reports/usage'
import { startSending } from '../../../core/sync/occasions'

const LONGEST_PICTURE_MS = 1_000

/** What works behind the screens for as long as the app is open. None of it may hold up the first picture. */
export async function startServices() {
  await firstPicture()
  launchEvent()
  startFlags()
  startSending()
}

/** A page in the background draws nothing for a while. */
const firstPicture = () =>
  new Promise((done) => {
    requestAnimationFrame(() => setTimeout(done))
    setTimeout(done, LONGEST_PICTURE_MS)
  })
