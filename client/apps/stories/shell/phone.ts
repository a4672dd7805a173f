/** What only the native app does at its start. */

import { platform } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { askPhone } from '../../../core/platform/native/ask'
import { WebViewGone } from '../../../core/platform/native/webViewGone'
import { recordOf } from '../../../core/platform/outside'
import { onPauseChange } from '../../../core/platform/pause'
import { funnelEvent } from '../../../core/reports/funnel'
import { openDiaryOf, setDiaryIdentity } from '../../../core/session/diaryIdentity'
import { type DiaryAccount, restoreIdentity } from '../../../core/session/identity'
import { readCachedMe } from '../../../core/session/profile'
import { awaitIdentity, cacheToken, getToken, isSameAccount, setTokenHook } from '../../../core/session/token'
import { diaryOwner, meta } from '../../../core/storage/diary'
import { restoreOutbox } from '../../../core/sync/outbox'
import { stepBack } from '../../../kit/back'

export { firstOpenAdsAttribution } from '../../../core/reports/attribution'
export { confirmRunningBundle, startOta } from '../updates/ota'

/** Tells that the last run ended with a lost web view. */
export async function reportLostWebView() {
  if (platform() !== 'android') return
  await quietly(async () => {
    const { gone, didCrash, visible } = await WebViewGone.take()
    if (!gone) return
    funnelEvent('webview-gone')
    if (didCrash) funnelEvent('webview-crash')
    else if (visible) funnelEvent('webview-gone-fg')
  })
}

/** What the diary on this phone tells of its account. */
const diary: DiaryAccount = {
  owner: diaryOwner,
  async token() {
    const token = await meta('mirror.token')
    return typeof token === 'string' ? token : null
  },
}

/** Finds the family again after the page's own storage was wiped; without that the app still opens. */
export async function restoreSession() {
  try {
    if (await restoreIdentity(diary)) {
      setTokenHook(() => {})
      cacheToken()
    } else if (platform() === 'ios') {
      const { bindSession } = await import('./sessionBinding')
      await bindSession()
    }
    await awaitIdentity()
  } catch (error) {
    console.error('Личность не вернулась:', error)
  }
}

/** Page storage may have been emptied, and the diary's copy not. */
async function openMirroredDiary() {
  const token = getToken()
  if (!token || !isSameAccount(await diary.token(), token)) return
  const [space, owner] = [await meta('space'), await diaryOwner()]
  if (owner) setDiaryIdentity(recordOf(space), owner, true)
}

/** Brings back what waits to be sent and what the updates have to remember. */
export async function restoreState() {
  try {
    // What waits is kept under the name of its diary.
    const me = readCachedMe()
    if (me) openDiaryOf(me)
    else await askPhone(quietly(openMirroredDiary), undefined)
    await restoreOutbox()
  } catch (error) {
    console.error('Очередь не вернулась:', error)
  }
}

/** Whoever pauses the family's reminders doesn't want to hear an alarm that was set before. */
export const heedPause = () =>
  onPauseChange(async () => (await import('../../../diary/family/notices/pauseChange')).heedPause())

/** The account sheet has to know when it opens whether this phone can sign in with Google. */
export const probeGoogleServices = () =>
  quietly(async () => (await import('../account/socialSignIn')).probeGoogleServices())

/** The back button closes what is open on top; on the page itself it puts the app aside. */
export async function bindBackButton() {
  if (platform() !== 'android') return
  await quietly(() =>
    AppPlugin.addListener('backButton', ({ canGoBack }) => {
      if (canGoBack) stepBack()
      else void AppPlugin.minimizeApp()
    }),
  )
}
