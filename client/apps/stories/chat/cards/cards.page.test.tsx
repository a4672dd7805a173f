/*
 * Draws the sound and recovery cards in a real document and presses their buttons by name, as a
 * family would. The first test counts the media elements that are playing to show that clips and
 * sounds take each other's place. The second shows that two quick taps ask the service once and
 * that a refusal is told. Each test gets an empty storage and a new root, and everything is undone
 * after it.
 */
import { type ComponentChild, render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { settled } from '../../../../../tests/settled'
import { loadCatalogue } from '../../../../core/text/catalogue'
import { getNowPlaying, stopSound } from '../../sounds/playback'
import { readSoundPrefs } from '../../sounds/prefs'
import { RecoveryCard } from './RecoveryCard'
import { SoundCard } from './SoundCard'

let root: HTMLElement
const show = (card: ComponentChild) => render(card, root)
/**
 * The play buttons hold just an icon and are found by their label; the others by their text.
 */
const button = (name: string) =>
  [...root.querySelectorAll('button')].find((one) => (one.ariaLabel ?? one.textContent) === name)
const press = (name: string) => button(name)?.click()

beforeAll(() => loadCatalogue('en'))
beforeEach(() => {
  localStorage.clear()
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  // Unmounts before the root goes, so that the cleanups of the cards run.
  show(null)
  root.remove()
  stopSound()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('plays one thing at a time, and nothing once the chat is closed', async () => {
  // Holds the elements between play and pause, in place of real playback. The rain sound doesn't
  // show up in it, which is why the size is 0 while it plays.
  const playing = new Set<HTMLMediaElement>()
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    playing.add(this)
  })
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    playing.delete(this)
  })
  // Kept before the stub takes its name, or the stub would call itself for the other addresses.
  const answer = fetch
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    if (address.includes('/messages/videos/gone')) return new Response(null, { status: 404 })
    return address.includes('/messages/videos/') ? new Response('sound') : answer(address, init)
  })
  const audio = ['hush', 'song', 'gone'].map((title) => ({ id: title, title, ms: 95_400 }))
  show(<SoundCard cards={{ audio, sounds: ['rain'], choices: [] }} />)
  expect([...root.querySelectorAll('li')].map((row) => row.textContent)).toEqual([
    'hush1:35',
    'song1:35',
    'gone1:35',
    'RainAdded',
  ])

  press('Play: hush')
  await expect.poll(() => playing.size).toBe(1)
  press('Play: song')
  await expect.poll(() => button('Stop: song')).toBeDefined()
  await expect.poll(() => playing.size).toBe(1)
  press('Play: Rain')
  await expect.poll(() => getNowPlaying()?.id).toBe('rain')
  expect(playing.size).toBe(0)
  press('Play: gone')
  // No polling here: the tap stops the rain before the clip's file is asked for.
  expect(getNowPlaying()).toBeUndefined()
  await expect.poll(() => root.querySelector('[role=alert]')).not.toBeNull()
  expect(button('Play: gone')).toBeDefined()

  press('Added')
  await expect.poll(() => button('Add')).toBeDefined()
  expect(readSoundPrefs().on).not.toContain('rain')
  press('Play: hush')
  await expect.poll(() => playing.size).toBe(1)
  show(null)
  await expect.poll(() => playing.size).toBe(0)
})

it('returns to an earlier diary once, and says what stands in the way', async () => {
  // The answer names a member of a diary, which recoverDiary turns into the error expected below.
  const asked = vi.fn(async (_: string) => Response.json({ role: 'member', babies: [] }))
  vi.stubGlobal('fetch', asked)
  const onReturned = vi.fn()
  show(<RecoveryCard messageId="m1" onReturned={onReturned} />)
  press('Return to your previous diary')
  await settled()
  press('Merge')
  // Comes before the button is drawn as disabled, so only the ref in the card can hold it back.
  press('Merge')
  await expect.poll(() => root.querySelector('[role=alert]')?.textContent).toContain('shared diary')
  expect([asked.mock.calls.length, onReturned.mock.calls.length]).toEqual([1, 0])
  expect(button('Merge')?.disabled).toBe(false)
})
