/** The files of a story, from this device first. */

import { useEffect, useRef, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { watchHiding } from '../../../core/platform/presence'
import { NetError } from '../../../core/request/errors'
import { apiUrl } from '../../../core/request/hosts'
import { keepFile } from '../../../core/storage/keepFile'
import { useLatest } from '../../../kit/latest'
import { otherSizeKey } from '../media/addresses'
import { changeArt, markWhole, readArt, touchStorySeen } from '../media/artCache'
import { afterVisibleTime } from '../media/awake'
import { fetchFile } from '../media/fetchFile'
import { isAnimKey, type LoadSample, networkMs, SLOW_WAIT_MS } from '../media/slowNet'
import { assetPath } from './assetKeys'
import { whileFamilyStays } from './copies'

const TIMEOUT_MS = 30_000
const AT_ONCE = 3

/** Keeps a file unless, at the very moment of writing, nobody wants it any more: a sign-out has cleared them away. */
const keepAsset = (key: string, file: Blob, storyId: string, isWanted: () => boolean, isPinned = false) =>
  keepFile(file, (blob) =>
    changeArt(key, (record) => {
      if (!isWanted()) return record
      const pins = new Set([...(record?.pins ?? []), ...(isPinned ? [storyId] : [])])
      return { blob, story: record?.story ?? storyId, ...(pins.size > 0 && { pins: [...pins] }) }
    }),
  )

type Watch = { signal?: AbortSignal; onSample?: (sample: LoadSample) => void }

/** Media hosts have no part in this: the service itself is asked. */
async function fetchAsset(key: string, { signal, onSample }: Watch = {}): Promise<Blob> {
  const hiding = watchHiding()
  const start = performance.now()
  const path = assetPath(key)
  const tell = (sample: Partial<LoadSample>) => {
    if (signal?.aborted) return
    const ms = Math.round((sample.bytes && networkMs(apiUrl(path))) || performance.now() - start)
    onSample?.({ id: key, bytes: 0, ms, backgrounded: hiding.wasHidden(), ...sample })
  }
  const stopWatching =
    onSample && isAnimKey(key) ? afterVisibleTime(SLOW_WAIT_MS, () => tell({ ms: SLOW_WAIT_MS })) : () => {}
  try {
    const blob = await fetchFile(path, { timeoutMs: TIMEOUT_MS, signal })
    tell({ bytes: blob.size })
    return blob
  } catch (error) {
    tell({ failed: true, timedOut: error instanceof NetError && error.sent })
    throw error
  } finally {
    stopWatching()
    hiding.stop()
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

export type AssetUrls = Record<string, string>

/**
 * Object URLs of a story's files by key, more of them as they come. Null means that nothing can be
 * kept here, and that the network's own addresses are to be used.
 */
export function useStoryAssets(
  storyId: string | null | undefined,
  keys: readonly string[],
  onSample?: (sample: LoadSample) => void,
): AssetUrls | null {
  const [shown, setShown] = useState<{ storyId: typeof storyId; urls: AssetUrls | null }>({
    storyId,
    urls: {},
  })
  const held = useRef<AssetUrls>({})
  const latestSample = useLatest(onSample)

  useEffect(
    () => () => {
      for (const url of Object.values(held.current)) URL.revokeObjectURL(url)
      held.current = {}
    },
    [storyId],
  )

  const wanted = keys.join('\n')
  useEffect(() => {
    if (!storyId) return
    const leaving = new AbortController()
    const { signal } = leaving
    const isFamilyHere = whileFamilyStays()
    let isWhole = true
    const show = (key: string, blob: Blob) => {
      if (signal.aborted || held.current[key]) return
      held.current = { ...held.current, [key]: URL.createObjectURL(blob) }
      setShown({ storyId, urls: held.current })
    }
    const loadOne = async (key: string) => {
      if (signal.aborted || held.current[key]) return
      const kept = await readArt(key)
      if (kept) return show(key, kept.blob)
      // A saved story may hold its pictures in the size that fitted the network of that evening.
      const otherKey = otherSizeKey(key)
      const other = otherKey === undefined ? undefined : await readArt(otherKey)
      if (otherKey !== undefined && other) show(otherKey, other.blob)
      // Only a small picture is worth a larger one; a clip would have to begin anew.
      if (other && !key.endsWith(':hd')) return
      const onSample = (sample: LoadSample) => latestSample.current?.(sample)
      try {
        const blob = await fetchAsset(key, { signal, onSample })
        show(key, blob)
        // A full device can't keep it, but shows it all the same.
        await keepAsset(key, blob, storyId, isFamilyHere)
      } catch (error) {
        if (!other) throw error
      }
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
      if (isWhole && !signal.aborted && isFamilyHere()) await markWhole(storyId)
    }
    void quietly(load)
    return () => leaving.abort()
  }, [storyId, wanted])

  return shown.storyId === storyId ? shown.urls : NONE_YET
}

const NONE_YET: AssetUrls = {}

/** Holds a story's files on the device for as long as that is wanted, loading what is missing. */
export const pinAssets = (storyId: string, keys: readonly string[], isWanted: () => boolean) =>
  forEachKey(keys, async (key) => {
    if (!isWanted()) return
    const record = await changeArt(key, (record) => {
      if (!record || !isWanted() || record.pins?.includes(storyId)) return record
      return { ...record, pins: [...(record.pins ?? []), storyId] }
    })
    if (!record) await keepAsset(key, await fetchAsset(key), storyId, isWanted, true)
  })
