import { beforeEach, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

const NOW = Date.UTC(2026, 2, 9, 20)
const MINUTE = 60_000

const shell = putShell('android')
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '' })
vi.useFakeTimers({ now: NOW, toFake: ['Date'] })

const { loadCatalogue } = await import('../../../core/text/catalogue')
const { setNoiseListen } = await import('../../../core/platform/noiseListen')
const { DEFAULT_SOUND_PREFS, enabledSounds, readSoundPrefs, toggleSoundOn } = await import('./prefs')
const { setBuiltinFiles, setLibrarySounds } = await import('./registry')
const { getNowPlaying, playSound, stopSound } = await import('./playback')
const { setNightLight } = await import('./screenLight')
const { fadeMinutes, soundTimerText } = await import('./timer')
await loadCatalogue('en')

const OWN = 'sabcdefghij'
const store = (prefs: unknown) => localStorage.setItem('nuvika.sounds', JSON.stringify(prefs))
const calls: [method: string, options: Record<string, unknown>][] = []
/** The last call of a method, once all calls have crossed the bridge. */
async function last(method: string) {
  await new Promise((resolve) => setTimeout(resolve))
  return calls.findLast(([called]) => called === method)?.[1]
}
const prefsMessage = async () => JSON.parse(String((await last('prefs'))?.json))

beforeEach(() => {
  localStorage.removeItem('nuvika.sounds')
  setLibrarySounds(new Map())
  setBuiltinFiles(new Map())
  calls.length = 0
  const note = (method: string) => (options: Record<string, unknown>) => void calls.push([method, options])
  shell.parts.Noise = Object.fromEntries(
    ['prefs', 'play', 'stop', 'light', 'listen'].map((method) => [method, note(method)]),
  )
})

it.each([
  ['nothing', null, DEFAULT_SOUND_PREFS],
  ['a sound that can’t be', { id: '../white', minutes: 5 }, DEFAULT_SOUND_PREFS],
  [
    'settings without sounds at hand',
    { id: 'rain' },
    { id: 'rain', on: expect.objectContaining({ length: 16 }) },
  ],
  ['an empty choice', { id: 'rain', on: [] }, { on: [], minutes: 45 }],
  ['a timer that is no number', { id: 'rain', minutes: 'x', fade: {} }, { minutes: 45, fade: 15 }],
  ['no timer and no fade', { id: 'rain', minutes: null, fade: 0 }, { minutes: null, fade: 0 }],
  ['a volume beyond its range', { id: 'rain', vol: 1.5 }, { vol: 1 }],
  ['unknown recent sounds', { id: 'rain', recent: ['x', OWN], vol: 0.4 }, { recent: [OWN], vol: 0.4 }],
])('reads %s', (_, stored, expected) => {
  store(stored)
  expect(readSoundPrefs()).toMatchObject(expected)
})

it('tells the phone all it needs to play, fade and show a sound', async () => {
  setLibrarySounds(new Map([[OWN, { name: 'Hush', cat: 'own', file: '/data/hush.wav' }]]))
  setBuiltinFiles(new Map([['rain', '/data/rain.m4a']]))
  const texts = { pause: 'Pause', resume: 'Resume', stop: 'Stop' }
  const timed = { minutes: 10, endsAt: NOW + 10 * MINUTE, fade: 10, level: 0.5, ...texts }
  const prefs = { ...DEFAULT_SOUND_PREFS, minutes: 10, vol: 0.5 }
  playSound(prefs, 'white')
  expect(await last('play')).toEqual({
    id: 'white',
    path: 'sounds/white.m4a',
    title: 'White noise',
    ...timed,
  })
  playSound(prefs, 'rain')
  expect(await last('play')).toEqual({ id: 'rain', file: '/data/rain.m4a', title: 'Rain', ...timed })
  const { recent } = playSound({ ...prefs, minutes: null }, OWN)
  expect(await last('play')).toMatchObject({ file: '/data/hush.wav', minutes: null, endsAt: null, fade: 0 })
  expect(recent).toEqual([OWN, 'white', 'pink', 'rain', 'womb'])
  expect(await prefsMessage()).toMatchObject({
    id: OWN,
    minutes: null,
    fade: 15,
    vol: 0.5,
    recent,
    all: DEFAULT_SOUND_PREFS.on,
    names: { twinkle: 'Twinkle', [OWN]: 'Hush' },
    files: { rain: '/data/rain.m4a', [OWN]: '/data/hush.wav' },
    left: '{t} left',
    durMin: '{n} min',
    ...texts,
  })
  setNightLight(true, 0.32)
  expect(await last('light')).toEqual({ on: true, level: 0.32 })
  setNoiseListen(true, 'Listening')
  expect(await last('listen')).toEqual({ on: true, title: 'Listening', text: '' })
})

it('keeps the sounds at hand in their order, without those that have no file', async () => {
  toggleSoundOn({ ...DEFAULT_SOUND_PREFS, on: ['white', OWN, 'rain'] }, 'white', true)
  expect(readSoundPrefs().on).toEqual([OWN, 'rain', 'white'])
  expect(enabledSounds(readSoundPrefs())).toEqual(['rain', 'white'])
  expect((await prefsMessage()).all).toEqual(['rain', 'white'])
})

it('counts a sound as stopped when it can’t be played, unless it was started again since', async () => {
  playSound(DEFAULT_SOUND_PREFS, 'rain')
  playSound(DEFAULT_SOUND_PREFS, OWN)
  expect(getNowPlaying()).toBeUndefined()
  expect(await last('stop')).toBeDefined()

  const refusals: (() => void)[] = []
  shell.parts.Noise = {
    ...shell.parts.Noise,
    play: () => new Promise((_, reject) => refusals.push(() => reject(new Error('No file')))),
  }
  playSound(DEFAULT_SOUND_PREFS, 'rain', null)
  playSound(DEFAULT_SOUND_PREFS, 'rain', null)
  await vi.waitFor(() => expect(refusals).toHaveLength(2))
  refusals[0]?.()
  await new Promise((resolve) => setTimeout(resolve))
  expect(getNowPlaying()).toEqual({ id: 'rain', endsAt: null })
  refusals[1]?.()
  await vi.waitFor(() => expect(getNowPlaying()).toBeUndefined())
  stopSound()
})

it('tells how long a sound still plays', () => {
  const text = (minutes: number) => soundTimerText(NOW + minutes * MINUTE, DEFAULT_SOUND_PREFS, NOW)
  expect([text(60.5), text(0.5)]).toEqual(['1 h\u00a01 min', 'fading, 1 min left'])
  expect(fadeMinutes({ minutes: 10, fade: 15 })).toBe(10)
})
