/** The one camera of the family's Home Assistant that is watched: connected, kept up, and given up. */

import { HomeAssistant } from '../../../core/platform/native/homeAssistant'
import { createStore } from '../../../core/platform/store'
import { partsOf } from '../../../core/reports/failures'
import { onFamilyLeft } from '../familyWork'
import { type HassSocket, openHassSocket } from './hassSocket'
import { needsNativeSocket } from './sockets'
import { mjpegUrl, startWebRtc, webRtcSupported } from './webRtc'

type Camera = {
  /** The server's address, as the family entered it. */
  url: string
  /** The camera's entity there. */
  id: string
}

type Trouble =
  /** The line to the server failed, or was closed. */
  | 'ha'
  /** The connection to the camera failed. */
  | 'cam'
  /** The token was refused. */
  | 'auth'
  /** There is no way to show this camera here. */
  | 'codec'

/** What the screens show. The address of a stream of pictures holds a token, and is kept nowhere else. */
export type CameraState = {
  state: 'wait' | 'on' | Trouble
  stream: MediaStream | null
  mjpeg: string | null
}

export const CAMERA_RETRY_MS = [2_000, 5_000, 10_000] as const
/** Another try would end the same way; some servers shut out whoever tries too often. */
const LASTING: readonly CameraState['state'][] = ['auth', 'codec']

const nothing = (state: CameraState['state']): CameraState => ({ state, stream: null, mjpeg: null })

const shown = createStore(nothing('wait'))
export const cameraState = shown.get
export const onCameraState = shown.on

let current: Camera | undefined
/** Raised at every end: an attempt of an older one drops what it got. */
let generation = 0
let link: HassSocket | undefined
let stopSession: (() => void) | undefined
let retries = 0
let retry: ReturnType<typeof setTimeout> | undefined

/** Watches this camera from now on. */
export function watchHassCamera(camera: Camera): Promise<void> {
  resetHaStream()
  current = camera
  return connectCamera()
}

/** Watches none any more. */
export function resetHaStream(): void {
  current = undefined
  retries = 0
  clearTimeout(retry)
  tearDown()
  shown.set(nothing('wait'))
}

onFamilyLeft(resetHaStream)

function tearDown() {
  generation++
  stopSession?.()
  stopSession = undefined
  link?.close()
  link = undefined
}

async function connectCamera() {
  if (!current || document.hidden) return
  tearDown()
  const own = generation
  const isCurrent = () => own === generation
  try {
    await connect(current, isCurrent)
  } catch (error) {
    if (isCurrent()) failCamera(partsOf(error).code === 'auth' ? 'auth' : 'ha')
  }
}

async function connect({ url, id }: Camera, isCurrent: () => boolean) {
  const fail = (trouble: Trouble) => {
    if (isCurrent()) failCamera(trouble)
  }
  const { access } = await HomeAssistant.token({ url })
  if (!isCurrent()) return
  const hass = await openHassSocket(url, access, () => fail('ha'))
  if (!isCurrent()) return hass.close()
  link = hass

  const isLive = await webRtcSupported(hass, id)
  if (!isCurrent()) return
  if (isLive) {
    const show = (stream: MediaStream) => {
      if (!isCurrent()) return
      retries = 0
      shown.set({ state: 'on', stream, mjpeg: null })
    }
    const stop = await startWebRtc(hass, id, show, () => fail('cam'))
    if (isCurrent()) stopSession = stop
    else stop()
    return
  }

  // There the page can't load anything from the server, pictures neither.
  if (needsNativeSocket(url)) return fail('codec')
  const mjpeg = await mjpegUrl(hass, url, id)
  if (!isCurrent()) return
  if (!mjpeg) throw new Error('no stream')
  link = undefined
  hass.close()
  shown.set({ state: 'on', stream: null, mjpeg })
}

function failCamera(trouble: Trouble) {
  tearDown()
  clearTimeout(retry)
  if (!current) return
  shown.set(nothing(trouble))
  if (LASTING.includes(trouble)) return
  const pauseMs = CAMERA_RETRY_MS[retries] ?? CAMERA_RETRY_MS[2]
  retries++
  retry = setTimeout(connectCamera, pauseMs)
}

/** Nobody looks at a hidden page: the camera needn't send anything. */
document.addEventListener('visibilitychange', () => {
  const { state, mjpeg } = shown.get()
  if (!current || LASTING.includes(state)) return
  clearTimeout(retry)
  if (document.hidden) {
    tearDown()
    shown.set(nothing(state))
  } else if (!link && !mjpeg) {
    shown.set(nothing('wait'))
    void connectCamera()
  }
})
