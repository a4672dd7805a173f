/** What the preview frame holds: it has nothing of its own, and gets everything from the page around it. */

import { createStore } from '../../../core/platform/store'
import { setThemeOverride } from '../../../core/theme/theme'
import { localArtUrls, setLocalArtOnly } from '../media/addresses'
import type { FindFile } from '../player/engine/browserTrack'
import { isTrustedHost } from './hosts'
import { trackMediaElements } from './mediaTracker'
import { type Files, type FrameMessage, hostMessageOf, type Insets, type ShownStory } from './messages'

/** Only from these may a host name files by their path. */
const OWN_PATHS = /^\/(site|api)\//

type PreviewState = {
  /** Counts the stories, as the same one may come again. */
  shown?: ShownStory & { count: number }
  /** Pictures, films and sounds, by asset key. */
  files: Record<string, string>
  /** The host has no sound for these voices. */
  silent: ReadonlySet<string>
}

/** Messages about the share controls are for this site's own page alone. */
export const tellHost = (message: FrameMessage) =>
  window.parent.postMessage(message, message.type.startsWith('share-') ? location.origin : '*')

export function openPreview() {
  const state = createStore<PreviewState>({ files: {}, silent: new Set() })
  const keys = new Map<string, string>()
  const sounds = new Map<string, Blob>()
  /** Who waits for the sound of a voice. */
  const waiting = new Map<string, (() => void)[]>()
  const change = (patch: Partial<PreviewState>) => state.set({ ...state.get(), ...patch })
  const tracker = trackMediaElements(tellHost, (url) => keys.get(url))
  let count = 0

  /** Makes an address for a file that came in a message. */
  function addressOf(key: string, file: Blob) {
    const url = URL.createObjectURL(file)
    keys.set(url, key)
    return url
  }

  /** A file that is known already stays as it is. */
  function take(files: Files, urls: Record<string, string> = {}) {
    const isNew = (key: string) => !Object.hasOwn(localArtUrls, key)
    const newPaths = Object.entries(urls).filter(([key, path]) => isNew(key) && OWN_PATHS.test(path))
    for (const [key, path] of newPaths) localArtUrls[key] = path
    const newFiles = Object.entries(files).filter(([key]) => isNew(key))
    for (const [key, file] of newFiles) localArtUrls[key] = addressOf(key, file)
    if (newPaths.length > 0 || newFiles.length > 0) change({ files: { ...localArtUrls } })
  }

  function takeSound(id: string, sound: Blob | null) {
    if (sounds.has(id)) return
    if (sound) sounds.set(id, sound)
    const silent = new Set(state.get().silent)
    if (sound) silent.delete(id)
    else silent.add(id)
    change({ silent })
    for (const goOn of waiting.get(id) ?? []) goOn()
    waiting.delete(id)
  }

  function hear({ source, origin, data }: MessageEvent) {
    if (source !== window.parent || !isTrustedHost(origin)) return
    const message = hostMessageOf(data)
    if (!message) return
    const { shown } = state.get()
    if (message.type === 'device') setInsets(message.insets)
    if (message.type === 'theme') setThemeOverride(message.mode)
    if (message.type === 'hd' && shown) change({ shown: { ...shown, hd: message.hd } })
    if (message.type === 'share-ui' && shown) {
      const { inlineControls, langs } = message
      change({ shown: { ...shown, inlineControls, langs } })
    }
    if (message.type === 'player') tracker.handle(message)
    if (message.type === 'audio') takeSound(message.id, message.blob)
    if (message.type === 'files') take(message.files)
    if (message.type !== 'story') return
    setLocalArtOnly(!message.publicMedia)
    take(message.files, message.urls)
    count += 1
    change({ shown: { ...message, count } })
    tellHost({ type: 'preview-shown' })
  }

  /** Answers with the sound of a voice, and asks the host for it if need be. */
  const findSound =
    (id: string): FindFile =>
    async (signal) => {
      if (!sounds.has(id) && !state.get().silent.has(id)) {
        tellHost({ type: 'need-audio', id })
        await new Promise<void>((resolve, reject) => {
          waiting.set(id, [...(waiting.get(id) ?? []), resolve])
          signal.addEventListener('abort', () => reject(signal.reason), { once: true })
        })
      }
      const sound = sounds.get(id)
      if (!sound) throw new Error(`No sound for ${id}`)
      return addressOf(`audio:${id}`, sound)
    }

  return {
    state,
    findSound,
    hasSound: (id: string) => sounds.has(id),
    /** Listens first, and only then tells the host that it does. */
    start() {
      const theme = new MutationObserver(tellTheme)
      addEventListener('message', hear)
      addEventListener('keydown', tellKey)
      tellHost({ type: 'preview-ready' })
      tellTheme()
      theme.observe(document.documentElement, { attributeFilter: ['data-theme'] })
      return () => {
        theme.disconnect()
        removeEventListener('message', hear)
        removeEventListener('keydown', tellKey)
        tracker.dispose()
        setLocalArtOnly(false)
      }
    },
  }
}

const tellTheme = () =>
  tellHost({ type: 'preview-theme', theme: document.documentElement.dataset.theme ?? 'light' })

function tellKey(event: KeyboardEvent) {
  const digit = /^Digit([1-4])$/.exec(event.code)?.[1]
  if (!digit || !event.altKey || event.ctrlKey || event.metaKey) return
  event.preventDefault()
  tellHost({ type: 'preview-key', n: Number(digit) })
}

/** Keeps the page clear of what a simulated device covers; null ends that. */
export function setInsets(insets: Partial<Insets> | null) {
  const { style } = document.documentElement
  const set = (name: string, px: number | undefined) => {
    if (px === undefined) style.removeProperty(name)
    else style.setProperty(name, `${px}px`)
  }
  for (const side of ['top', 'right', 'bottom', 'left'] as const) {
    if (!insets || insets[side] !== undefined) set(`--inset-${side}`, insets?.[side])
  }
  if (!insets || insets.left !== undefined) set('--sal', insets?.left)
  if (!insets || insets.right !== undefined) set('--sar', insets?.right)
}
