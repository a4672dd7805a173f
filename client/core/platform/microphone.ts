/** The microphone of this device. Whoever opens it lets it go as soon as nobody has to be heard. */

/** Whoever speaks is close to the phone: what telephones do to a voice would only spoil it. */
const PLAIN_VOICE: MediaTrackConstraints = {
  echoCancellation: false,
  noiseSuppression: false,
  autoGainControl: false,
}

/** Browsers offer it only to pages that came over a safe line. */
export const hasMicrophone = (): boolean => 'mediaDevices' in navigator

/** Asks the person, if need be; rejects when there is no microphone to be had. */
export const openMicrophone = (): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({ audio: PLAIN_VOICE })

export function closeMicrophone(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}
