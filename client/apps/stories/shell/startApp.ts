/** What the app does before its first screen; the pages that links open do without it. */

import { startHostWatch } from '../../../core/request/hosts'
import { setMode } from '../../../core/session/modes'
import { clearBrokenMove } from '../../../core/session/moveLock'
import { keepFieldInView, trackVisualViewport } from '../../../kit/viewport'

type Phone = typeof import('./phone')

/** The order matters: each step may count on the ones before it. Answers false when the page is being replaced. */
export async function startApp(root: HTMLElement, phone?: Phone): Promise<boolean> {
  await phone?.restoreSession()
  // Before the mode is stored: it would make a new install look like an old one.
  void phone?.firstOpenAdsAttribution()
  setMode('cloud')
  await phone?.restoreState()
  await clearBrokenMove()
  void phone?.bindBackButton()
  phone?.heedPause()
  void phone?.probeGoogleServices()
  startHostWatch()
  if (await phone?.startOta()) return false
  // While the page is empty, as its new styles would make a full one be drawn again.
  trackVisualViewport()
  keepFieldInView(root)
  return true
}
