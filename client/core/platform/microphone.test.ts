/*
 * Checks that opening the microphone lifts a running `playback` session and closing it brings that
 * session back, using a fake navigator.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { holdAudioSession } from './audioSession'
import { closeMicrophone, openMicrophone } from './microphone'

afterEach(() => vi.unstubAllGlobals())

test('an iPhone that plays a sleep sound gives the microphone, and then plays on as before', async () => {
  const audioSession = { type: 'auto' }
  const getUserMedia = async () => {
    // Refuses as long as the session is `playback`, so the test passes only if `auto` is set
    // before the microphone is asked for.
    if (audioSession.type === 'playback') throw new DOMException('', 'InvalidStateError')
    return { getTracks: () => [] }
  }
  vi.stubGlobal('navigator', { audioSession, mediaDevices: { getUserMedia } })
  const stopSound = holdAudioSession('playback')
  expect(audioSession.type).toBe('playback')

  closeMicrophone(await openMicrophone())
  expect(audioSession.type).toBe('playback')

  stopSound()
  expect(audioSession.type).toBe('auto')
})
