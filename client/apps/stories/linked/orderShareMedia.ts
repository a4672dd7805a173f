/*
 * Turns the keys of a shared story into two loading queues, one for pictures, films and effects
 * and one for voices. Keys are added in order of need, and a set keeps the first place of a key
 * that comes again. A last sweep over all files adds what the story doesn't mention.
 */
import { artKey } from '../media/addresses'
import type { SharedStory } from './sharedStory'

/** The order in which the files of a shared story are loaded: what is seen and heard first comes first. */
export function orderShareMedia({ story, files, voices }: SharedStory, hd: boolean) {
  const media = new Set<string>()
  const sounds = new Set<string>()
  const has = (key: string) => Object.hasOwn(files, key)
  const isSound = (key: string) => key.startsWith('audio:')
  const add = (...keys: string[]) => {
    for (const key of keys) if (has(key)) (isSound(key) ? sounds : media).add(key)
  }
  // Takes the fine file only if it exists; otherwise the plain one is queued even when `hd` is
  // set.
  const addPicture = (art: string | undefined, plain: 'still' | 'anim', fine: 'hd' | 'animHd') => {
    if (art) add(hd && has(artKey(art, fine)) ? artKey(art, fine) : artKey(art, plain))
  }

  addPicture(story.art, 'still', 'hd')
  addPicture(story.art, 'anim', 'animHd')
  for (const { art } of story.scenes ?? []) addPicture(art, 'still', 'hd')
  for (const { art, spots = [], taps = [] } of story.scenes ?? []) {
    addPicture(art, 'anim', 'animHd')
    for (const spot of spots) {
      if (!('film' in spot)) continue
      add(`${art}:spot:${spot.film}`, `${art}:spot:${spot.back}`, `sfx:${spot.sfx}`)
    }
    add(...taps.map(({ id }) => `sfx:${id}`))
  }
  add(...(story.faces ?? []).map(({ portrait }) => portrait))

  // Keeps the sweep from loading a picture twice: with `hd`, `cover` gives way to `cover:hd` and
  // `cover:anim` to `cover:animHd`.
  const isOtherSize = (key: string) =>
    hd ? has(`${key}:hd`) || (key.endsWith(':anim') && has(`${key}Hd`)) : /:(hd|animHd)$/.test(key)
  add(...voices.map(({ id }) => `audio:${id}`))
  add(...Object.keys(files).filter((key) => isSound(key) || !isOtherSize(key)))
  return { media: [...media], audio: [...sounds] }
}
