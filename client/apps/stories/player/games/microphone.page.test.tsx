/*
 * Plays the say and blow games in a real browser against a microphone made of an oscillator and a
 * gain node, so that a test decides when there is a voice. `getUserMedia` is replaced before each
 * test and records its streams in `opened`. The state of their tracks shows when a game listens,
 * and `onPass` receives what it answers.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { settled } from '../../../../../tests/settled'
import { GameHost } from './GameHost'

const root = document.body.appendChild(document.createElement('div'))
root.style.cssText = 'position: relative; width: 390px; height: 260px; container-type: size'

const onPass = vi.fn()
/** All microphones that the games have opened. */
let opened: MediaStream[]
/**
 * One entry for each opening, oldest first. A closed microphone stays in the list as false, so
 * [false, true] means that the first was let go and a second one opened.
 */
const areOn = () => opened.map((stream) => stream.getTracks().some(({ readyState }) => readyState === 'live'))
let room: AudioContext
let voice: GainNode

async function play(game: 'say' | 'blow', quiet = true) {
  const nothing = () => {}
  render(
    <GameHost
      game={game}
      visits={[]}
      call="now you"
      labels={[]}
      at={0}
      band={2}
      hint={false}
      quiet={quiet}
      tone={nothing}
      act={onPass}
      say={nothing}
    />,
    root,
  )
  await settled()
}

/** A second of silence, a second of voice, and so on. */
function speakNowAndThen() {
  for (let second = 1; second < 60; second += 1) {
    voice.gain.setValueAtTime(second % 2 === 1 ? 0.8 : 0, room.currentTime + second)
  }
}

beforeEach(async () => {
  opened = []
  onPass.mockReset()
  // A browser makes sounds only for somebody who is there.
  await userEvent.click(document.body)
  room = new AudioContext()
  voice = new GainNode(room, { gain: 0 })
  const person = new OscillatorNode(room)
  person.connect(voice)
  person.start()
  // Makes a new stream for each call, because a track that was stopped never becomes live again.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    // As a phone hears. Of two channels, WebKit on Linux may delay one, and together they are then nearly silent.
    const microphone = new MediaStreamAudioDestinationNode(room, { channelCount: 1 })
    voice.connect(microphone)
    opened.push(microphone.stream)
    return microphone.stream
  })
})
afterEach(async () => {
  // The game goes first, while the room that its microphone hangs on is still open.
  render(null, root)
  vi.restoreAllMocks()
  await room.close()
})

test.each(['say', 'blow'] as const)(
  '%s: the microphone hears the child, and only when it may',
  async (game) => {
    await play(game, false)
    expect(areOn()).toEqual([])
    await play(game)
    await expect.poll(areOn).toEqual([true])

    // `useSeen` reads `document.hidden` when the event comes, so the getter has to change before
    // the event is sent.
    const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
    document.dispatchEvent(new Event('visibilitychange'))
    await expect.poll(areOn).toEqual([false])
    hidden.mockReturnValue(false)
    document.dispatchEvent(new Event('visibilitychange'))
    await expect.poll(areOn).toEqual([false, true])
    await play(game, false)
    await expect.poll(areOn).toEqual([false, false])

    await play(game)
    await expect.poll(areOn).toEqual([false, false, true])
    expect(onPass).not.toHaveBeenCalled()
    // Until here the gain was 0, so opening and closing alone must not have passed the game.
    speakNowAndThen()
    await expect.poll(() => onPass.mock.calls).toEqual([[0]])
    await expect.poll(areOn).toEqual([false, false, false])
  },
)

test('without a microphone a tap says it, and keys or a finger that stays blow', async () => {
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValue(new Error('refused'))
  await play('say')
  await userEvent.click(root, { position: { x: 285, y: 130 } })
  expect(onPass.mock.calls).toEqual([[0]])

  await play('blow')
  const dandelion = root.querySelector('button') ?? expect.fail()
  dandelion.focus()
  await userEvent.keyboard('{Enter} ')
  // Still the one call from `say`: Enter and one space are not enough breath, and the third key
  // is.
  expect(onPass).toHaveBeenCalledOnce()
  await userEvent.keyboard(' ')
  expect(onPass).toHaveBeenCalledTimes(2)
})
