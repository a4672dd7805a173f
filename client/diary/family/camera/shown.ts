/** Which camera the family watches, whatever it comes from. */

import { platform } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { HomeCamera } from '../../../core/platform/native/homeCamera'
import { LanCamera } from '../../../core/platform/native/lanCamera'
import { createNotifier } from '../../../core/platform/store'
import { onFamilyLeft } from '../familyWork'
import { onCameraState, resetHaStream } from './stream'

type CameraKind = 'home' | 'hass' | 'lan'

/** A phone by the cot is no camera of its own. */
function cameraKind(source: string | undefined): CameraKind | undefined {
  if (!source || source === 'nanny') return undefined
  if (source === 'camera') return 'home'
  return source.startsWith('ha:') ? 'hass' : 'lan'
}

let watched: string | undefined
const changes = createNotifier()

export const watchedCamera = () => watched
/** Also when the picture may have come or gone. */
export const onCamera = changes.on

/** Notes which camera a screen shows from now on. One of another kind disappears. */
export function watchCamera(source: string): void {
  const before = cameraKind(watched)
  watched = source
  if (before !== cameraKind(source)) hide(before)
  changes.notify()
}

export function stopCamera(): void {
  if (!watched) return
  const kind = cameraKind(watched)
  watched = undefined
  hide(kind)
  changes.notify()
}

onFamilyLeft(stopCamera)

function hide(kind: CameraKind | undefined) {
  if (kind === 'hass') resetHaStream()
  if (kind === 'lan') void quietly(() => LanCamera.hide())
  if (kind === 'home' && platform() === 'ios') void quietly(() => HomeCamera.hide())
}

onCameraState(() => {
  if (cameraKind(watched) === 'hass') changes.notify()
})
document.addEventListener('visibilitychange', () => {
  if (watched) changes.notify()
})
