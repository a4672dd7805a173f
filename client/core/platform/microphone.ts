/** The microphone of this device. Whoever opens it lets it go as soon as nobody has to be heard. */

import { holdAudioSession } from './audioSession'

/** Whoever speaks is close to the phone: what telephones do to a voice would only spoil it. */
const PLAIN_VOICE: MediaTrackConstraints = {
  echoCancellation: false,
  noiseSuppression: false,
  autoGainControl: false,
}

/** Browsers offer it only to pages that came over a safe line. */
export const hasMicrophone = (): boolean => 'mediaDevices' in navigator

const sessions = new WeakMap<MediaStream, () => void>()

/** Asks the person, if need be; rejects when there is no microphone to be had. */
export async function openMicrophone(): Promise<MediaStream> {
  const letGo = holdAudioSession('auto')
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: PLAIN_VOICE })
    sessions.set(stream, letGo)
    return stream
  } catch (error) {
    letGo()
    throw error
  }
}

export function closeMicrophone(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
  sessions.get(stream)?.()
}
