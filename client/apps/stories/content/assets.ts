/** The pictures, films and sounds of a story, from this device first. */

import { useEffect, useRef, useState } from 'preact/hooks'
import type { Spot, Story } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { NetError } from '../../../core/request/errors'
import { artKey, artPathOfKey } from '../art/addresses'
import { afterVisibleTime } from '../art/awake'
import { isAnimKey, type LoadSample, SLOW_WAIT_MS } from '../art/slowNet'
import { changeArt, markWhole, readArt, touchStorySeen } from './artCache'
import { fetchFile } from './fetchFile'
import { isFilmSpot, spotKey, spotPath } from './spots'

export type AssetSample = LoadSample

const TIMEOUT_MS = 30_000
const AT_ONCE = 3

// ---- What a story needs ----

const sfxKey = (id: string) => `sfx:${id}`

type AssetOptions = {
  /** Pictures that don't move. */
  still?: boolean
  /** No pictures, but for a play story. */
  textOnly?: boolean
  /** The story is played, not read. */
  play?: boolean
  hd?: boolean
}

export function storyAssetKeys(story: Story, options: AssetOptions = {}): string[] {
  const { textOnly = false, play = false, hd = false } = options
  const isStill = options.still || textOnly
  const scenes = story.scenes ?? []
  const pictures = textOnly && !play ? [] : scenes.flatMap(({ art, imgHd }) => stillKey(art, hd && imgHd))
  const films = scenes.flatMap(({ art, anim, animHd, spots = [] }) => {
    if (!art || (isStill && !play)) return []
    const own = spots.filter(isFilmSpot).filter((spot) => spot.film !== art)
    if (isStill) return own.filter((spot) => !spot.back).map((spot) => spotKey(art, spot.film))
    const clip = anim ? [artKey(art, hd && animHd ? 'animHd' : 'anim')] : []
    const spotFilms = own.flatMap(({ film, back }) =>
      back ? [spotKey(art, film), spotKey(art, back)] : [spotKey(art, film)],
    )
    return [...clip, ...spotFilms]
  })
  const cues = [...(story.sounds ?? []), ...(story.words ?? [])].map(({ id }) => id)
  const touched = isStill && !play ? [] : scenes.flatMap(touchSounds)
  const sounds = new Set([...cues, ...touched])
  return [...pictures, ...films, ...[...sounds].map(sfxKey)]
}

const stillKey = (art: string | undefined, isHd: boolean | undefined) =>
  art ? [artKey(art, isHd ? 'hd' : 'still')] : []

function touchSounds({ spots = [], taps = [] }: { spots?: Spot[]; taps?: Spot[] }): string[] {
  return [...spots, ...taps].flatMap((spot) => (isFilmSpot(spot) ? spot.sfx : spot.id) ?? [])
}

const SPOT_KEY = /^(.+):spot:(.+)$/

function pathOf(key: string): string {
  if (key.startsWith('sfx:')) return `/stories/sfx/${encodeURIComponent(key.slice('sfx:'.length))}`
  const [, art, film] = SPOT_KEY.exec(key) ?? []
  return art && film ? spotPath(art, film) : artPathOfKey(key)
}

// ---- Getting one file ----

const keepAsset = (key: string, blob: Blob, storyId: string, isPinned = false) =>
  changeArt(key, (record) => {
    const pins = new Set([...(record?.pins ?? []), ...(isPinned ? [storyId] : [])])
    return { blob, story: record?.story ?? storyId, ...(pins.size > 0 && { pins: [...pins] }) }
  })

type Watch = { signal?: AbortSignal; onSample?: (sample: AssetSample) => void }

/** Media hosts have no part in this: the service itself is asked. */
async function fetchAsset(key: string, { signal, onSample }: Watch = {}): Promise<Blob> {
  let wasHidden = document.hidden
  const noteHidden = () => {
    wasHidden ||= document.hidden
  }
  const start = performance.now()
  const tell = (sample: Partial<AssetSample>) => {
    if (signal?.aborted) return
    const ms = Math.round(performance.now() - start)
    onSample?.({ id: key, bytes: 0, ms, backgrounded: wasHidden, ...sample })
  }
  const stopWatching =
    onSample && isAnimKey(key) ? afterVisibleTime(SLOW_WAIT_MS, () => tell({ ms: SLOW_WAIT_MS })) : () => {}
  document.addEventListener('visibilitychange', noteHidden)
  try {
    const blob = await fetchFile(pathOf(key), { timeoutMs: TIMEOUT_MS, signal })
    tell({ bytes: blob.size })
    return blob
  } catch (error) {
    tell({ failed: true, timedOut: error instanceof NetError && error.sent })
    throw error
  } finally {
    stopWatching()
    document.removeEventListener('visibilitychange', noteHidden)
  }
}

/** Does a job for each of the distinct keys, three at a time, until one fails. */
async function forEachKey(keys: readonly string[], job: (key: string) => Promise<unknown>) {
  const waiting = [...new Set(keys)]
  const failures: unknown[] = []
  const work = async () => {
    try {
      for (let key = waiting.shift(); key !== undefined; key = waiting.shift()) await job(key)
    } catch (error) {
      failures.push(error)
      waiting.length = 0
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
  if (failures.length > 0) throw failures[0]
}

// ---- For the screens ----

export type AssetUrls = Record<string, string>

/**
 * Object URLs of a story's files by key, more of them as they come. Null means that nothing can be
 * kept here, and that the network's own addresses are to be used.
 */
export function useStoryAssets(
  storyId: string | null | undefined,
  keys: readonly string[],
  onSample?: (sample: AssetSample) => void,
): AssetUrls | null {
  const [shown, setShown] = useState<{ storyId: typeof storyId; urls: AssetUrls | null }>({
    storyId,
    urls: {},
  })
  const held = useRef<AssetUrls>({})
  const latestSample = useRef(onSample)
  latestSample.current = onSample

  useEffect(
    () => () => {
      for (const url of Object.values(held.current)) URL.revokeObjectURL(url)
      held.current = {}
    },
    [storyId],
  )

  const wanted = keys.join('\n')
  useEffect(() => {
    if (!storyId) return undefined
    const leaving = new AbortController()
    const { signal } = leaving
    let isWhole = true
    const loadOne = async (key: string) => {
      if (signal.aborted || held.current[key]) return
      const kept = await readArt(key)
      const onSample = (sample: AssetSample) => latestSample.current?.(sample)
      const blob = kept?.blob ?? (await fetchAsset(key, { signal, onSample }))
      if (!signal.aborted) {
        held.current = { ...held.current, [key]: URL.createObjectURL(blob) }
        setShown({ storyId, urls: held.current })
      }
      // A full device can't keep it, but shows it all the same.
      if (!kept) await keepAsset(key, blob, storyId)
    }
    const load = async () => {
      try {
        await touchStorySeen(storyId)
      } catch {
        if (!signal.aborted) setShown({ storyId, urls: null })
        return
      }
      await forEachKey(keys, (key) =>
        loadOne(key).catch(() => {
          isWhole = false
        }),
      )
      if (isWhole && !signal.aborted) await markWhole(storyId)
    }
    void quietly(load)
    return () => leaving.abort()
  }, [storyId, wanted])

  return shown.storyId === storyId ? shown.urls : NONE_YET
}

const NONE_YET: AssetUrls = {}

// ---- For saved stories ----

/** Holds a story's files on the device, loading what is missing. */
export const pinAssets = (storyId: string, keys: readonly string[]) =>
  forEachKey(keys, async (key) => {
    const record = await changeArt(key, (record) => {
      if (!record || record.pins?.includes(storyId)) return record
      return { ...record, pins: [...(record.pins ?? []), storyId] }
    })
    if (!record) await keepAsset(key, await fetchAsset(key), storyId, true)
  })

/** Lets go of them; a file that no story holds is evicted with this one. */
export async function unpinAssets(storyId: string, keys: readonly string[]) {
  for (const key of new Set(keys)) {
    await changeArt(key, (record) => {
      if (!record?.pins?.includes(storyId)) return record
      const { pins, ...rest } = record
      const others = pins.filter((id) => id !== storyId)
      return others.length > 0 ? { ...rest, pins: others } : { ...rest, story: storyId }
    })
  }
}
