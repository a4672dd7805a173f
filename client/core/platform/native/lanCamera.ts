import { registerPlugin } from '@capacitor/core'

/** The picture of a camera in the home's own network, which the shell lays over the page. */
type LanCameraPlugin = {
  hide: () => Promise<void>
}

export const LanCamera = registerPlugin<LanCameraPlugin>('LanCamera')
