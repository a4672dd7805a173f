/** How a camera's picture comes from Home Assistant: as a live connection to the camera, or as a stream of pictures. */

import { quietly } from '../../../core/platform/jobs'
import { isRecord, listOf, recordOf } from '../../../core/platform/outside'
import type { HassSocket } from './hassSocket'
import { withoutSlash } from './sockets'

const hasWebRtc = () => typeof RTCPeerConnection !== 'undefined'

export async function webRtcSupported(hass: HassSocket, entityId: string): Promise<boolean> {
  if (!hasWebRtc()) return false
  const answer = await quietly(() => hass.call({ type: 'camera/capabilities', entity_id: entityId }))
  return listOf(recordOf(answer).frontend_stream_types).includes('web_rtc')
}

/** The address holds a token: it belongs into the picture's element, and nowhere else. */
export async function mjpegUrl(
  hass: HassSocket,
  baseUrl: string,
  entityId: string,
): Promise<string | undefined> {
  const states = listOf(await hass.call({ type: 'get_states' })).map(recordOf)
  const camera = states.find(({ entity_id }) => entity_id === entityId)
  const { access_token: token } = recordOf(camera?.attributes)
  if (typeof token !== 'string' || !token) return undefined
  const path = `/api/camera_proxy_stream/${encodeURIComponent(entityId)}`
  return `${withoutSlash(baseUrl)}${path}?token=${encodeURIComponent(token)}`
}

/** Connects to the camera; answers how to end that. `onStream` is called for each track that comes. */
export async function startWebRtc(
  hass: HassSocket,
  entityId: string,
  onStream: (stream: MediaStream) => void,
  onFailure: () => void,
): Promise<() => void> {
  if (!hasWebRtc()) throw new Error('WebRTC unavailable')
  const ask = { entity_id: entityId }
  const setup = await quietly(() => hass.call({ type: 'camera/webrtc/get_client_config', ...ask }))
  const { configuration } = recordOf(setup)
  const peer = new RTCPeerConnection(isDictionary(configuration) ? configuration : {})
  try {
    peer.addTransceiver('video', { direction: 'recvonly' })
    peer.addTransceiver('audio', { direction: 'recvonly' })
    const stream = new MediaStream()
    peer.ontrack = ({ track }) => {
      stream.addTrack(track)
      onStream(stream)
    }
    peer.onconnectionstatechange = () => {
      if (peer.connectionState === 'failed') onFailure()
    }

    // Where this page can be reached: the server takes it only for a session that it has named.
    const found: RTCIceCandidate[] = []
    let session: unknown
    const sendFound = () => {
      if (session === undefined) return
      for (const candidate of found.splice(0)) {
        const message = { ...ask, session_id: session, candidate: candidate.toJSON() }
        void quietly(() => hass.call({ type: 'camera/webrtc/candidate', ...message }))
      }
    }
    peer.onicecandidate = ({ candidate }) => {
      if (!candidate) return
      found.push(candidate)
      sendFound()
    }

    const hear = (event: unknown) => {
      const { type, session_id, answer, candidate } = recordOf(event)
      if (type === 'session') {
        session = session_id
        sendFound()
      } else if (type === 'answer') {
        peer.setRemoteDescription({ type: 'answer', sdp: String(answer) }).catch(onFailure)
      } else if (type === 'candidate') {
        void quietly(() => peer.addIceCandidate(isDictionary(candidate) ? candidate : undefined))
      } else onFailure()
    }

    const offer = await peer.createOffer()
    await peer.setLocalDescription(offer)
    const subscription = await hass.subscribe({ type: 'camera/webrtc/offer', ...ask, offer: offer.sdp }, hear)
    return () => {
      hass.unsubscribe(subscription)
      peer.close()
    }
  } catch (error) {
    peer.close()
    throw error
  }
}

/** The browser itself checks what such a record holds. */
const isDictionary = (value: unknown): value is RTCConfiguration & RTCIceCandidateInit => isRecord(value)
