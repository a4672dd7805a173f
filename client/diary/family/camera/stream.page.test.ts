/*
 * Sends a live picture from one peer connection to another within the page. The test's own
 * connection plays the camera: it films a red canvas and answers the offer that arrives through
 * the fake Home Assistant. The picture must play at the canvas's size, and the line to the server
 * must end with the reset.
 */
import { expect, test, vi } from 'vitest'
import { createHome } from './fakeHome'

vi.mock('../../../core/platform/native/homeAssistant', () => ({
  HomeAssistant: { token: async () => ({ access: 'right' }) },
}))
const { cameraState, resetHaStream, watchHassCamera } = await import('./stream')

/** A camera that films something red. */
function redPicture(): MediaStream {
  const canvas = document.createElement('canvas')
  canvas.width = 64
  canvas.height = 64
  const pen = canvas.getContext('2d')
  // A captured canvas gives a new frame when it is painted, so the red is painted again every 50
  // ms.
  setInterval(() => {
    if (!pen) return
    pen.fillStyle = 'red'
    pen.fillRect(0, 0, 64, 64)
  }, 50)
  return canvas.captureStream()
}

test('a camera at home is seen live', { tags: 'live-video' }, async () => {
  const camera = new RTCPeerConnection()
  const film = redPicture()
  for (const track of film.getTracks()) camera.addTrack(track, film)

  const home = createHome({
    token: 'right',
    async answer({ type, offer, candidate }, say) {
      if (type === 'camera/capabilities') return { frontend_stream_types: ['hls', 'web_rtc'] }
      if (type === 'camera/webrtc/get_client_config') return { configuration: { iceServers: [] } }
      if (type === 'camera/webrtc/candidate') await camera.addIceCandidate(Object(candidate))
      if (type !== 'camera/webrtc/offer') return null
      // Set before the local description, which starts the gathering of candidates.
      camera.onicecandidate = (found) =>
        found.candidate && say({ type: 'candidate', candidate: found.candidate.toJSON() })
      await camera.setRemoteDescription({ type: 'offer', sdp: String(offer) })
      // Without an argument it makes the answer itself, as the offer is already in place.
      await camera.setLocalDescription()
      say({ type: 'answer', answer: camera.localDescription?.sdp })
      say({ type: 'session', session_id: 'night' })
      return null
    },
  })
  vi.stubGlobal('WebSocket', home.Socket)
  await watchHassCamera({ url: 'https://home.test', id: 'camera.cot' })
  vi.unstubAllGlobals()
  // Connecting may be over before the stream arrives, and it is the stream that turns the state to
  // on.
  await vi.waitUntil(() => cameraState().state === 'on', 30_000)

  const video = document.createElement('video')
  video.muted = true
  video.srcObject = cameraState().stream
  document.body.append(video)
  await video.play()
  expect(video.videoWidth).toBe(64)
  expect(home.commands.find(({ type }) => type === 'camera/webrtc/candidate')).toMatchObject({
    ...{ entity_id: 'camera.cot', session_id: 'night' },
  })

  resetHaStream()
  // Unlike pictures by address, a live stream keeps its line to the server until it is torn down.
  expect([cameraState().state, home.isOpen()]).toEqual(['wait', false])
  camera.close()
})
