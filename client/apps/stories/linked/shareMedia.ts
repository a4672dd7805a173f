/** Loads the files of a shared story and hands them to the frame that shows it. */

import { quietly } from '../../../core/platform/jobs'
import { fetchFile } from '../media/fetchFile'
import type { HostDraft } from './messages'
import { orderShareMedia } from './orderShareMedia'
import type { SharedStory } from './sharedStory'

const AT_ONCE = 3

export function openShareMedia(shared: SharedStory, send: (message: HostDraft) => void) {
  const leaving = new AbortController()
  const { signal } = leaving
  const loaded = new Map<string, Blob>()
  const loading = new Map<string, Promise<Blob | undefined>>()
  const sent = new Set<string>()
  let isReady = false
  let round = 0

  /** A file that could not be had may be asked for again. */
  function load(key: string): Promise<Blob | undefined> {
    const known = loaded.get(key)
    if (known) return Promise.resolve(known)
    const path = Object.hasOwn(shared.files, key) ? shared.files[key] : undefined
    if (path === undefined) return Promise.resolve(undefined)
    const running = loading.get(key) ?? fetchAsset(key, path)
    loading.set(key, running)
    return running
  }

  async function fetchAsset(key: string, path: string) {
    const file = await quietly(() => fetchFile(path, { signal }))
    loading.delete(key)
    if (file) loaded.set(key, file)
    return file
  }

  function hand(key: string, file: Blob | undefined) {
    if (!file || !isReady || signal.aborted || sent.has(key)) return
    sent.add(key)
    if (key.startsWith('audio:')) send({ type: 'audio', id: key.slice('audio:'.length), blob: file })
    else send({ type: 'files', files: { [key]: file } })
  }

  async function loadAll(keys: string[], isWanted = () => true) {
    for (let key = keys.shift(); key !== undefined; key = keys.shift()) {
      const file = await load(key)
      if (signal.aborted || !isWanted()) return
      hand(key, file)
    }
  }

  void loadAll(orderShareMedia(shared, true).audio)
  return {
    /** Loads the pictures and films in this quality; what was sent before stays where it is. */
    load(hd: boolean) {
      round += 1
      const own = round
      const { media } = orderShareMedia(shared, hd)
      for (let worker = 0; worker < AT_ONCE; worker++) void loadAll(media, () => own === round)
    },
    /** The frame has just opened, or opened anew: it gets everything that is there. */
    showStory(look: { hd: boolean; inlineControls: boolean; langs: string[] }) {
      isReady = true
      sent.clear()
      const isSound = (key: string) => key.startsWith('audio:')
      const files = Object.fromEntries([...loaded].filter(([key]) => !isSound(key)))
      const { story, voices } = shared
      send({ type: 'story', story, voices, files, shared: true, ...look })
      for (const key of Object.keys(files)) sent.add(key)
      for (const key of orderShareMedia(shared, look.hd).audio) hand(key, loaded.get(key))
    },
    /** The frame wants to play this voice now. */
    async giveAudio(id: string) {
      const key = `audio:${id}`
      if (sent.has(key)) return
      const file = await load(key)
      if (file) hand(key, file)
      else if (!signal.aborted) send({ type: 'audio', id, blob: null })
    },
    close: () => leaving.abort(),
  }
}
