import { isNative } from '../../../core/platform/app'
import { startFlags } from '../../../core/platform/flagUpdates'
import { pause, quietly } from '../../../core/platform/jobs'
import { makeRoom } from '../../../core/platform/room'
import { connectRoom } from '../../../core/platform/storage'
import { openScreen } from '../../../core/reports/faults'
import { launchEvent } from '../../../core/reports/usage'
import { holdWritesWhile } from '../../../core/request/access'
import { connectBelongings } from '../../../core/session/belongings'
import { lastFamilyGone } from '../../../core/session/deviceAccount'
import { TOKEN_KEY } from '../../../core/session/record'
import { isShownOtherFamily } from '../../../core/session/token'
import { startSending } from '../../../core/sync/occasions'
import { currentLang } from '../../../core/text/catalogue'
import { SIGN_IN, SIGN_OUT } from '../account/notes'

const LONGEST_PICTURE_MS = 1_000
const LOOK_AGAIN_MS = 5_000

connectRoom(makeRoom)

/** A diary that moves to another account takes the family's stories along. */
connectBelongings({
  move: async (from, to) => (await import('../account/belongings')).moveBelongings(from, to),
  moved: async (from, to) => (await import('../account/takeSession')).followDiary(from, to),
})

/** What works behind the screens for as long as the app is open. None of it may hold up the first picture. */
export async function startServices() {
  await firstPicture()
  launchEvent()
  startFlags()
  startSending()
  followOtherPages()
  if (isNative()) void quietly(async () => (await import('../../../core/storage/files')).forgetSharedFiles())
  if (currentLang === 'ja' && !CSS.supports('word-break', 'auto-phrase'))
    void quietly(async () => (await import('./phrases')).breakBetweenPhrases())
  void quietly(async () => (await import('../../../diary/connect')).followAccount(whenNoStoryIsOpen))
}

/** Another open page of the browser may sign in or out: this one would go on showing the family from before. */
function followOtherPages() {
  addEventListener('storage', async ({ key, newValue }) => {
    if (!isShownOtherFamily()) return
    // Somebody has signed out there, or in to another account: what is open here is nobody's business any more.
    const isDone = (key === SIGN_OUT || key === SIGN_IN) && newValue === null
    if (isDone) return location.replace(location.pathname)
    if (key !== TOKEN_KEY) return
    holdWritesWhile(isShownOtherFamily)
    // Read too early, what is being cleared away would be shown again.
    await lastFamilyGone()
    const { openAnew } = await import('../updates/busy')
    await openAnew(isShownOtherFamily)
  })
}

/** The words of a story light up in time only when nothing else has much to do. */
async function whenNoStoryIsOpen() {
  while (openScreen() === 'player') await pause(LOOK_AGAIN_MS)
}

/** A page in the background draws nothing for a while. */
const firstPicture = () =>
  new Promise((done) => {
    requestAnimationFrame(() => setTimeout(done))
    setTimeout(done, LONGEST_PICTURE_MS)
  })
