/*
 * Checks that switching to another kind of camera hides the one before, and that a phone by the
 * cot films according to who looks. Two fake plugins write into one list when they are hidden. The
 * modules come in after the document is stubbed, since shown.ts listens to it as it loads.
 */
import { expect, test, vi } from 'vitest'
import { putShell } from '../../../../tests/phone/nodeShell'

const shell = putShell('ios')
const page = Object.assign(new EventTarget(), { hidden: false })
vi.stubGlobal('document', page)
const hidden = vi.hoisted(() => [] as string[])
const pluginThat = (hides: string) => ({ hide: async () => hidden.push(hides) })
vi.mock('../../../core/platform/native/homeCamera', () => ({ HomeCamera: pluginThat('home') }))
vi.mock('../../../core/platform/native/lanCamera', () => ({ LanCamera: pluginThat('lan') }))

const { endFamilyWork } = await import('../familyWork')
const { nannySession, setNannyWatching, startNannyMode, stopNannyMode } = await import('./nannyMode')
const { onCamera, stopCamera, watchCamera, watchedCamera } = await import('./shown')

test('a camera disappears when one of another kind is watched, and with the family', () => {
  const told = vi.fn()
  onCamera(told)
  for (const source of ['camera', 'rtsp-1', 'rtsp-2', 'ha:cot', 'rtsp-1', 'nanny', 'camera']) {
    watchCamera(source)
  }
  // From camera to rtsp-1 hides home; rtsp-2 is of the same kind and hides nothing; leaving for
  // ha:cot and later for nanny hides lan twice. Seven calls tell seven times.
  expect([hidden.splice(0), told.mock.calls.length]).toEqual([['home', 'lan', 'lan'], 7])
  endFamilyWork()
  expect([hidden.splice(0), watchedCamera(), told.mock.calls.length]).toEqual([['home'], undefined, 8])

  shell.renew('android')
  watchCamera('camera')
  stopCamera()
  expect(hidden).toEqual([])
})

test('a phone by the cot films only while somebody looks, unless its camera is off', () => {
  const video = vi.fn()
  const stop = vi.fn()
  const look = (isHidden: boolean) => {
    page.hidden = isHidden
    page.dispatchEvent(new Event('visibilitychange'))
    return video.mock.lastCall?.[0]
  }
  startNannyMode({ video, stop }, {})
  expect([look(false), look(true)]).toEqual([false, false])
  // This alone doesn't switch the video: the visibility event that look sends does.
  setNannyWatching({ parents: true })
  expect([look(false), look(true)]).toEqual([true, false])
  setNannyWatching({ always: true })
  expect(look(true)).toBe(true)
  nannySession.set({ camOff: true })
  expect(look(false)).toBe(false)
  stopNannyMode()
  expect([stop.mock.calls.length, nannySession.get()]).toEqual([1, undefined])
})
