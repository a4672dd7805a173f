import { type ComponentChild, render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { loadCatalogue } from '../../../core/text/catalogue'
import { encodeWav16 } from './loop/wav'
import NightLight from './NightLight'
import { getNowPlaying, playSound, stopSound } from './playback'
import { DEFAULT_SOUND_PREFS, readSoundPrefs } from './prefs'
import SoundShelf from './SoundShelf'

const MINUTE = 60_000

let root: HTMLElement
const show = (screen: ComponentChild) => render(screen, root)
const button = (name: string, place: ParentNode = document) =>
  [...place.querySelectorAll('button')].find((one) => (one.ariaLabel ?? one.textContent) === name)
const row = (name: string) =>
  [...document.querySelectorAll('li')].find((one) => one.querySelector('b')?.textContent === name)
const sheet = (name: string) => document.querySelector<HTMLElement>(`[role=dialog][aria-label="${name}"]`)
const text = () => document.body.textContent ?? ''

beforeAll(() => loadCatalogue('en'))
beforeEach(() => {
  localStorage.clear()
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  render(null, root)
  root.remove()
  stopSound()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('the shelf puts a sound at hand once it is there, takes back what failed, and is silent when closed', async () => {
  const onWin = vi.fn()
  show(<SoundShelf onClose={() => {}} account={async () => {}} onWin={onWin} />)
  await expect.poll(() => row('Rain at the window')).toBeDefined()
  const press = (name: string, action: string) => button(action, row(name))?.click()
  press('Rain at the window', 'Add')
  await expect.poll(() => onWin.mock.calls.length).toBe(1)
  expect(readSoundPrefs().on.at(-1)).toBe('sleqrdwhkwe')

  vi.stubGlobal('fetch', async () => {
    throw new TypeError('fetch failed')
  })
  press('Hair dryer', 'Add')
  await expect.poll(text).toContain('Can’t reach the server')
  expect(readSoundPrefs().on).not.toContain('sezsqczkpel')
  press('Hair dryer', 'Likes: 0')
  await expect.poll(() => button('Likes: 1', row('Hair dryer'))).toBeDefined()
  await expect.poll(() => button('Likes: 0', row('Hair dryer'))).toBeDefined()

  press('Rain at the window', 'Play: Rain at the window')
  await expect.poll(() => getNowPlaying()?.id).toBe('sleqrdwhkwe')
  show(null)
  await expect.poll(getNowPlaying).toBeUndefined()
})

it.each([
  { name: 'arrives', isLost: false, told: 'My sound' },
  // It is kept here, where it can be suggested once there is a connection.
  { name: 'fails', isLost: true, told: 'My sound' },
])(
  'an own sound whose sheet was closed over its saving closes no other sheet, and is told of when it $name',
  async ({ isLost, told }) => {
    const ask = globalThis.fetch.bind(globalThis)
    let letGo = () => {}
    const held = new Promise<void>((resolve) => {
      letGo = resolve
    })
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      if (!String(url).endsWith('/sounds') || init?.method !== 'POST') return ask(url, init)
      await held
      if (isLost) throw new TypeError('fetch failed')
      return ask(url, init)
    })
    show(<SoundShelf onClose={() => {}} account={async () => {}} />)
    button('Your own sound')?.click()
    await expect.poll(() => sheet('Your own sound')).not.toBeNull()
    const files = new DataTransfer()
    const hum = Float32Array.from({ length: 12 * 44_100 }, (_, at) => 0.2 * Math.sin(at / 30))
    files.items.add(new File([encodeWav16(hum)], 'hum.wav', { type: 'audio/wav' }))
    const picker = document.querySelector<HTMLInputElement>('input[type=file]') ?? expect.fail('no picker')
    picker.files = files.files
    picker.dispatchEvent(new Event('change', { bubbles: true }))
    await expect.poll(() => button('Save')).toBeDefined()
    button('Save')?.click()
    button('Close', sheet('Your own sound') ?? undefined)?.click()
    await expect.poll(() => sheet('Your own sound')).toBeNull()

    button('Request a sound')?.click()
    await expect.poll(() => sheet('Request a sound')).not.toBeNull()
    letGo()
    await expect.poll(text).toContain(told)
    // A step back in the history comes a moment later.
    await new Promise((resolve) => setTimeout(resolve, 300))
    expect(sheet('Request a sound')).not.toBeNull()
  },
)

it('the light goes out with the sound, shines again for another one, and closes at a tap in the dark', async () => {
  vi.useFakeTimers()
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
  const onClose = vi.fn()
  playSound({ ...DEFAULT_SOUND_PREFS, minutes: 30, fade: 15 }, 'rain')
  show(<NightLight onClose={onClose} />)
  await pass(50)
  expect(text()).toContain('Starts to dim in 15 min')
  await pass(20.5 * MINUTE)
  expect(text()).toContain('Dimming, 10 min left')
  button('Waves')?.click()
  await pass(15.5 * MINUTE)
  expect(text()).toContain('Dimming, 15 min left')
  await pass(15 * MINUTE)
  expect(button('Turn off')).toBeUndefined()
  document.querySelector<HTMLElement>('[role=dialog] > div')?.click()
  expect(onClose).toHaveBeenCalledOnce()
})
