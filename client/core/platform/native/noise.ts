import { registerPlugin } from '@capacitor/core'

/** The native player of sleep sounds. */
type NoisePlugin = {
  /** Hands over the sound settings, names and texts as one JSON text. */
  prefs: (message: { json: string }) => Promise<void>
  play: (sound: {
    id: string
    /** The sound's file among the files of the app. */
    path?: string
    /** A downloaded file. */
    file?: string
    /** Length of the timer; none means without end. */
    minutes: number | null
    endsAt: number | null
    /** Minutes of fading before the end. */
    fade: number
    level: number
    title: string
    pause: string
    resume: string
    stop: string
  }) => Promise<void>
  stop: () => Promise<void>
  light: (light: { on: boolean; level: number }) => Promise<void>
  listen: (listening: { on: boolean; title?: string; text?: string }) => Promise<void>
}

export const Noise = registerPlugin<NoisePlugin>('Noise')
