import { registerPlugin } from '@capacitor/core'

/** The picture of a camera that an iPhone knows from its own home, which the shell lays over the page. */
type HomeCameraPlugin = {
  hide: () => Promise<void>
}

export const HomeCamera = registerPlugin<HomeCameraPlugin>('HomeCamera')
