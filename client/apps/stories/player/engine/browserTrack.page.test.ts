/*
 * Plays generated WAV files through a real audio element, with fetch replaced by a stub. One test
 * lets the first answer fail and expects the next tap to load the file again and play it through.
 * The other closes the track while its file is still on the way. Both judge the track by the
 * states and errors it reports.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setToken } from '../../../../core/session/token'
import { openTrack } from './audio'
import type { PlaybackState } from './track'

/** A narration of so many quiet seconds. */
function narration(seconds: number) {
  const rate = 8_000
  // A header of 44 bytes, then one byte for each sample: 8,000 a second.
  const bytes = new DataView(new ArrayBuffer(44 + rate * seconds))
  const write = (at: number, text: string) => {
    for (let i = 0; i < text.length; i++) bytes.setUint8(at + i, text.charCodeAt(i))
  }
  write(0, 'RIFF')
  // Counts what follows the first eight bytes, so 44 - 8 = 36 plus the samples: 16,036 for two
  // seconds.
  bytes.setUint32(4, 36 + rate * seconds, true)
  write(8, 'WAVEfmt ')
  bytes.setUint32(16, 16, true)
  bytes.setUint16(20, 1, true)
  bytes.setUint16(22, 1, true)
  bytes.setUint32(24, rate, true)
  bytes.setUint32(28, rate, true)
  bytes.setUint16(32, 1, true)
  bytes.setUint16(34, 8, true)
  write(36, 'data')
  bytes.setUint32(40, rate * seconds, true)
  // Samples of eight bits are unsigned, so silence lies in the middle at 128, not at 0.
  for (let at = 44; at < bytes.byteLength; at++) bytes.setUint8(at, 128)
  return new Blob([bytes.buffer], { type: 'audio/wav' })
}

/**
 * Each fetch takes the first one off; once none is left, the stub answers 404.
 */
let answers: (() => Response)[] = []
const states: PlaybackState[] = []
const errors: unknown[] = []
const open = () =>
  openTrack({
    audioId: 'a7',
    title: 'The owl',
    onState: (state) => states.push(state),
    onError: (error) => errors.push(error),
  })

beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('stories.speed', '1.3')
  setToken('family')
  states.length = 0
  errors.length = 0
  vi.stubGlobal('fetch', async () => answers.shift()?.() ?? new Response(null, { status: 404 }))
})
afterEach(() => {
  document.body.replaceChildren()
  vi.unstubAllGlobals()
})

it.each([
  ['the service refuses it', () => new Response(null, { status: 403 })],
  ['a hotel asks to sign in first', () => new Response('<title>Welcome</title>')],
])(
  'fetches the voice again at the next tap when %s, and plays it to its end',
  { tags: 'sure-playback' },
  async (_why, answer) => {
    answers = [answer, () => new Response(narration(2))]
    const track = open()
    // Holds at once, because opening the track reports the wait before it awaits the file.
    expect(states.at(-1)).toMatchObject({ wait: true })
    await expect.poll(() => errors).toHaveLength(1)
    expect(states.at(-1)).toMatchObject({ wait: false, playing: false })

    const button = document.body.appendChild(document.createElement('button'))
    button.textContent = 'Listen'
    // Called from a real click, since a browser may refuse to start sound without one. It starts
    // at second 1 of 2, which also keeps the test short.
    button.onclick = () => track.from(1)
    await userEvent.click(button)
    // Searches all the states, as the playing ones may be past by the time of the poll.
    await expect.poll(() => states).toContainEqual(expect.objectContaining({ playing: true, len: 2 }))
    expect(track.now()).toBeGreaterThanOrEqual(1)
    await expect.poll(() => states.at(-1)).toMatchObject({ ended: true, playing: false, at: 2 })
    track.close()
  },
)

it('lets go of a file that comes after the player was closed', async () => {
  const release = vi.spyOn(URL, 'revokeObjectURL')
  let send: (response: Response) => void = () => {}
  const file = new Promise<Response>((resolve) => {
    send = resolve
  })
  // This stub ignores the abort signal, so the file still arrives after close and its object URL
  // has to be revoked.
  vi.stubGlobal('fetch', () => file)
  const track = open()
  track.close()
  // The number of reports at closing; the late file must not add another.
  const told = states.length
  send(new Response(narration(1)))
  await expect.poll(() => release).toHaveBeenCalledOnce()
  expect(states).toHaveLength(told)
  expect(errors).toEqual([])
})
