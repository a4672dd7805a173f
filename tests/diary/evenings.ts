/** A phone whose pages run in frames of a browser's page, which stands for the phone around them. */

import { pause } from '../../client/core/platform/jobs'
import { openFrame } from '../queue/frame'
import { forgetPage, hasWholeCopy, isAllInShell } from '../queue/pageStorage'
import type { DiaryPage } from './family'
import { createPhone, type DiaryPhone, type Owner, type Stage } from './phone'

const forgetDatabase = (name: string) =>
  new Promise((resolve) => {
    const request = indexedDB.deleteDatabase(name)
    request.onsuccess = resolve
    request.onerror = resolve
  })

/** `later` by this is the evening than now. */
const framesOf = (later: number): Stage => ({
  now: () => Date.now() + later,
  tell() {},
  openPage: (device, shell, aheadMs) => openFrame<DiaryPage>({ device, shell }, () => later + aheadMs()),
  pause,
  setOnline(isOnline) {
    if (Reflect.get(window, 'isOffline') === !isOnline) return
    Object.assign(window, { isOffline: !isOnline })
    for (const { contentWindow } of document.querySelectorAll('iframe'))
      contentWindow?.dispatchEvent(new Event(isOnline ? 'online' : 'offline'))
  },
  setFull: (isFull) => void Object.assign(window, { isFull }),
  ask: async (question) => (await fetch(question)).text(),
  forgetDatabase,
  forgetPage,
  forgetPageStorage: () => localStorage.clear(),
  pageStorage: () => ({ ...localStorage }),
  isAllInShell,
  hasWholeCopy,
})

Object.assign(window, {
  async take(by: Owner, later: number) {
    // An evening long ago may have had the same address.
    localStorage.clear()
    for (const { name } of await indexedDB.databases()) if (name) await forgetDatabase(name)
    const phone: DiaryPhone = createPhone(framesOf(later), by)
    Object.assign(window, { phone })
  },
})
