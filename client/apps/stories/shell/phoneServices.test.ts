/*
 * Exercises reminders, store updates and the app's language against a fake Android shell. The
 * tests call the settings and update modules, then ask the same bridge what the phone now holds or
 * compare the returned value. The shell, environment and globals are put in place before those
 * modules are imported, and storage is replaced before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

const shell = putShell('android')
const bridge = Reflect.get(globalThis, 'Capacitor')
vi.stubEnv('VITE_API_HOSTS', 'https://service.test')
vi.stubEnv('VITE_PLAY_LINK', 'https://play.test/stories')
vi.stubEnv('VITE_FAMILY_RUSTORE_LINK', 'https://rustore.test/family')
vi.stubEnv('VITE_FAMILY_SITE_ORIGIN', 'https://family.test')
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
vi.stubGlobal('document', { querySelector: () => null, addEventListener() {} })

/**
 * These imports must stay below the stubs: a static import would run the modules first, before the
 * shell and the addresses exist.
 */
const { readReminder, saveReminder, scheduleReminder } = await import('../settings/reminder')
const { followAppLang, offeredLanguage } = await import('../settings/appLanguage')
const { isNewerVersion, replacementLink, updateLink } = await import('../updates/storeUpdate')
const { offerToUpdate } = await import('../updates/UpdateOffer')

beforeEach(() => {
  vi.stubGlobal('localStorage', new TestStorage())
  shell.renew()
})

it('reminds every evening at the hour the parent chose, and no longer once it is off', async () => {
  // Reduces each pending notification to its schedule and exactness, so that ids and texts don't
  // matter to the comparison.
  const waiting = async () => {
    const { notifications } = await bridge.nativePromise('LocalNotifications', 'getPending')
    return notifications.map(({ schedule, isExactNotification }: Record<string, unknown>) => ({
      ...Object(schedule),
      isExactNotification,
    }))
  }
  saveReminder({ on: true, time: '19:05' })
  await scheduleReminder()
  // Otherwise the phone would open its settings, at every start.
  expect(await waiting()).toEqual([
    { on: { hour: 19, minute: 5 }, repeats: true, isExactNotification: false },
  ])
  // Storage still says on here; the reminder that is passed in decides, and the one already
  // waiting is withdrawn.
  await scheduleReminder({ on: false, time: '19:05' })
  expect(await waiting()).toEqual([])
})

// Each field falls back on its own: 7:05 lacks its leading zero and becomes 20:30, while on stays
// true. Text that isn't JSON gives the full default instead of throwing.
it.each([
  ['{"on":"yes","time":"25:00"}', { on: false, time: '20:30' }],
  ['{"on":true,"time":"7:05"}', { on: true, time: '20:30' }],
  ['null', { on: false, time: '20:30' }],
  ['{', { on: false, time: '20:30' }],
])('reads the reminder %s as %j', (stored, reminder) => {
  localStorage.setItem('stories.remind', stored)
  expect(readReminder()).toEqual(reminder)
})

// Parts compare as numbers, so 1.9.9 is older than 1.10.0, though it would sort after it as text.
// A missing part counts as zero, which makes 1.2.0 and 1.2 equal.
it.each([
  ['1.9.9', '1.10.0', false],
  ['1.2.1', '1.2', true],
  ['1.2.0', '1.2', false],
  ['2', '1.99.9', true],
])('%s is newer than %s: %s', (version, than, isNewer) => {
  expect(isNewerVersion(version, than)).toBe(isNewer)
})

// The two links differ for rustore: an update goes to its store page, a replacement to the
// service's own address, as it does for an unknown store.
it('always has a way to replace a build that may no longer run', () => {
  expect([updateLink('play'), updateLink('rustore'), updateLink('apk')]).toEqual([
    'https://play.test/stories',
    'https://rustore.test/family',
    'https://family.test/apk',
  ])
  expect(['play', 'rustore', 'appGallery', undefined].map(replacementLink)).toEqual([
    'https://play.test/stories',
    'https://service.test/app',
    'https://service.test/app',
    'https://service.test/app',
  ])
})

it('takes an offer only for this store, a newer build and as long as it stands', async () => {
  const offer = {
    id: '0b0f4f9e-6a50-4b0c-9f0e-0a4a7c5b2c11',
    store: 'play' as const,
    build: 6001,
    requestedAt: '2026-03-09T00:00:00Z',
    expiresAt: '2026-03-12T00:00:00Z',
    status: 'pending' as const,
  }
  // One day after the request and two before the expiry, so the base offer stands.
  const now = Date.parse('2026-03-10T00:00:00Z')
  expect(await offerToUpdate(offer, now)).toEqual({ from: 'play', code: 6001, direct: true })
  for (const other of [
    { store: 'appStore' as const },
    { build: 6000 },
    { expiresAt: '2026-03-09T12:00:00Z' },
  ]) {
    // Each variant spoils one field of the good offer, so a refusal can come only from that field:
    // another store, build 6000 instead of 6001, or an expiry twelve hours before now.
    expect(await offerToUpdate({ ...offer, ...other }, now)).toBeUndefined()
  }
})

it('tells the phone which language it speaks instead of one it does not', async () => {
  const reload = vi.fn()
  await bridge.nativePromise('AppLang', 'set', { tag: 'hi-IN' })
  followAppLang(reload)
  // followAppLang isn't awaited, so the phone's answer is polled until hi-IN has given way to en.
  await expect.poll(() => bridge.nativePromise('AppLang', 'get')).toEqual({ tag: 'en' })
  expect(reload).not.toHaveBeenCalled()
})

// The region is dropped, and nb is heard as no; a language that isn't offered gives undefined, not
// a default.
it.each([
  ['en-GB', 'en'],
  ['nb-NO', 'no'],
  ['zh-Hans-CN', undefined],
  ['xx', undefined],
])('hears %s as %s', (tag, language) => {
  expect(offeredLanguage(tag)).toBe(language)
})
