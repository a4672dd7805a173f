import { type PluginListenerHandle, registerPlugin } from '@capacitor/core'

/** What the native player reports of the narration it holds. */
export type StoryPlayerState = {
  key: string
  playing: boolean
  /** Seconds. */
  at: number
  len: number
  ended: boolean
  /** When the noise after the story ends, in ms since the epoch. */
  noise?: number | null
}

type AfterStoryNoise = { level: number; minutes: number; fade: number; title: string }

type NarrationFile = { key: string; url: string; token: string | null }

export type StoryPlayerPlugin = {
  /** Resolves once this narration plays. A newer `play` rejects it with the code `replaced`. */
  play(
    options: NarrationFile & {
      title: string
      /** Fade the voice in. */
      soft: boolean
      introMs: number
      /** Seconds, when not from the start. */
      from?: number
      noise: AfterStoryNoise | null
    },
  ): Promise<void>
  /** Pauses or resumes; after the end it plays again from the start. */
  toggle(): Promise<void>
  /** After the end, it plays on from there. */
  seek(options: { at: number }): Promise<void>
  rate(options: { rate: number }): Promise<void>
  /** Stops the noise after the story. */
  hush(): Promise<void>
  stop(): Promise<void>
  state(): Promise<StoryPlayerState>
  prefetch(options: NarrationFile & { wifi: boolean }): Promise<void>
  /** Keeps the file for playing without a network. */
  save(options: NarrationFile): Promise<void>
  drop(options: { key: string }): Promise<void>
  turn(options: { landscape: boolean }): Promise<void>
  pin(options: { on: boolean }): Promise<void>
  light(options: { on: boolean; level: number }): Promise<void>
  addListener(event: 'state', listener: (state: StoryPlayerState) => void): Promise<PluginListenerHandle>
}

let plugin: StoryPlayerPlugin | undefined

/** The native player, registered when it is first needed. */
export function storyPlayer(): StoryPlayerPlugin {
  plugin ??= registerPlugin<StoryPlayerPlugin>('StoryPlayer')
  return plugin
}
