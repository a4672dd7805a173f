/*
 * Tests the browser's sound loop with real audio nodes. The first test renders a whole evening
 * offline and reads the loudness from the samples. The second counts starts and stops of sources
 * to show that a sound chosen again isn't interrupted. The last one decodes the built-in files and
 * compares the seam of each loop with the rest of the sound.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { BUILTIN_SOUNDS } from './ids'
import { encodeWav16 } from './loop/wav'
import { getNowPlaying, playSound, stopSound } from './playback'
import { DEFAULT_SOUND_PREFS } from './prefs'
import { setLibrarySounds } from './registry'

const MINUTE = 60_000
const HUM = 'sabcdefghij'

/** A sound that is as loud at any moment as at any other. */
function addHum() {
  // All samples are equal, so whatever changes in the rendered sound comes from the gains, and the
  // loop has no audible seam.
  const file = URL.createObjectURL(new Blob([encodeWav16(new Float32Array(44_100).fill(0.5))]))
  setLibrarySounds(new Map([[HUM, { name: 'Hum', cat: 'own', file }]]))
}

afterEach(() => {
  // Goes first, while the fake timers and stubs that the sound was started under are still there.
  stopSound()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('plays for half an hour, fades for a quarter, and then is silent', async () => {
  // The clock begins at 0, so times since the epoch are also times since the start of the sound.
  vi.useFakeTimers({ now: 0, toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const rate = 3_000
  // One minute longer than the sound, so that the silence after it is rendered too. The low rate
  // keeps this at 46 × 60 × 3,000 = 8,280,000 samples.
  const evening = new OfflineAudioContext(1, 46 * 60 * rate, rate)
  // It renders an hour in a second.
  vi.stubGlobal('AudioContext', function audioContext() {
    // `new` hands out the object that a constructor function returns. The loop may drop its
    // context and make another, and gets this same one again.
    return evening
  })
  const started = vi.spyOn(AudioBufferSourceNode.prototype, 'start')
  addHum()
  playSound(DEFAULT_SOUND_PREFS, HUM)
  await vi.waitFor(() => expect(started).toHaveBeenCalled())
  const heard = (await evening.startRendering()).getChannelData(0)
  // Half a second into the minute: minute 0 reads sample 1,500.
  const at = (minute: number) => heard[(minute * 60 + 0.5) * rate] ?? 0
  const full = at(0)
  expect(full).toBeGreaterThan(0.3)
  expect(at(29.9)).toBeCloseTo(full, 5)
  // Halfway through the fade, 7.5 of its 15 minutes, a quarter of the loudness is left; a straight
  // line would leave half.
  expect(at(37.5) / full).toBeCloseTo(0.25, 2)
  expect(at(44.9)).toBeLessThan(0.001)
  // The timer that stops the source hasn't fired yet, so this silence is the work of the fade
  // curve alone.
  expect(at(45.5)).toBe(0)

  // `vi.waitFor` moves the fake clock on while it polls, so the time already gone is taken off.
  // This ends 1 ms before the sound does.
  vi.advanceTimersByTime(45 * MINUTE - Date.now() - 1)
  expect(getNowPlaying()?.id).toBe(HUM)
  vi.advanceTimersByTime(1)
  expect(getNowPlaying()).toBeUndefined()
})

it('goes on without a gap when the playing sound is chosen again', async () => {
  addHum()
  const started = vi.spyOn(AudioBufferSourceNode.prototype, 'start')
  const stopped = vi.spyOn(AudioBufferSourceNode.prototype, 'stop')
  // A browser lets nothing sound before the first tap.
  await userEvent.click(document.body)
  playSound(DEFAULT_SOUND_PREFS, HUM)
  // `start` is the last step of `playWebLoop`, so once it is counted the loop is there to be
  // adjusted.
  await expect.poll(() => started.mock.calls.length).toBe(1)
  playSound({ ...DEFAULT_SOUND_PREFS, vol: 0.3 }, HUM, null)
  playSound({ ...DEFAULT_SOUND_PREFS, vol: 0.4 }, HUM)
  expect([started.mock.calls.length, stopped.mock.calls.length]).toEqual([1, 0])

  // Each choice outdates the one before while that is still loading. Of these three only the last
  // starts a source, which makes 2 in all and not 4.
  playSound(DEFAULT_SOUND_PREFS, 'white')
  playSound(DEFAULT_SOUND_PREFS, 'rain')
  playSound(DEFAULT_SOUND_PREFS, HUM)
  await expect.poll(() => started.mock.calls.length).toBe(2)
  expect(getNowPlaying()?.id).toBe(HUM)
})

it('begins every sound again without a click', { tags: 'exact-sound' }, async () => {
  const clicks: string[] = []
  for (const id of BUILTIN_SOUNDS) {
    const file = await (await fetch(`/sounds/${id}.m4a`)).arrayBuffer()
    // This context renders nothing: it only decodes, and brings the file to 44,100 samples a
    // second.
    const sound = (await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(file)).getChannelData(0)
    // The index wraps around as the loop does: `at(-1)` is the last sample, so `edge(0)` measures
    // across the seam.
    const at = (index: number) => sound[(index + sound.length) % sound.length] ?? 0
    /** How sharply the sound bends, at most, around this place. */
    const edge = (place: number) =>
      Math.max(
        ...Array.from({ length: 16 }, (_, i) => place + i - 8).map((i) =>
          Math.abs(at(i - 1) - 2 * at(i) + at(i + 1)),
        ),
      )
    // Takes the middle of each thousandth of the sound: with 441,000 samples the first places are
    // 220 and 661.
    const inside = Array.from({ length: 1000 }, (_, index) =>
      edge(Math.floor((sound.length * (index + 0.5)) / 1000)),
    )
    // A seam may bend a little more sharply than the sharpest place measured inside, as noisy
    // sounds bend everywhere.
    if (edge(0) > 1.3 * Math.max(...inside)) clicks.push(id)
  }
  expect(clicks).toEqual([])
})
