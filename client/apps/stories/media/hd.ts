/** Whether this device, on this network, is worth the large pictures. */

import { useEffect, useState } from 'preact/hooks'
import { clamp } from '../../../core/platform/numbers'
import { savedChoice, useStore } from '../../../core/platform/store'

type VideoQuality = 'auto' | 'hd' | 'sd'

const SMALLEST_HD_PX = 1_000
const SLOW_CONNECTIONS = ['slow-2g', '2g', '3g']
/** No script of the start is larger than some 30 KB. */
const SLOW_SCRIPT_MS = 400
const SMALL_FIRST_MS = 5_000
/** Stands in for a window that tells no size. */
const PHONE = { width: 390, height: 844 }

/** `auto` while nobody has chosen. */
const videoQuality = savedChoice<VideoQuality>('stories.videoQuality', ['hd', 'sd'], 'auto')

export const useVideoQuality = (): VideoQuality => useStore(videoQuality)
export const setVideoQuality = videoQuality.set
/** For a setting that was changed by other means, such as a sign-out. */
export const notifyVideoQuality = videoQuality.reread

type Connection = { saveData?: boolean; effectiveType?: string }
const connection = (): Connection =>
  'connection' in navigator && typeof navigator.connection === 'object' && navigator.connection !== null
    ? navigator.connection
    : {}

export type HdConditions = {
  pref?: VideoQuality
  slowNet?: boolean
  saveData?: boolean
  effectiveType?: string
  vw?: number
  vh?: number
  dpr?: number
}

export function shouldUseHd(conditions: HdConditions = {}): boolean {
  if ((conditions.pref ?? videoQuality.get()) === 'hd') return true
  if (!isLargeAllowed(conditions)) return false
  const { vw = innerWidth, vh = innerHeight, dpr = devicePixelRatio } = conditions
  return artRenderWidth(vw, vh, dpr) >= SMALLEST_HD_PX
}

function isLargeAllowed(conditions: HdConditions): boolean {
  if ((conditions.pref ?? videoQuality.get()) === 'sd' || conditions.slowNet) return false
  const network = connection()
  if (conditions.saveData ?? network.saveData) return false
  const type = (conditions.effectiveType ?? network.effectiveType ?? '').toLowerCase()
  return !SLOW_CONNECTIONS.includes(type)
}

/** Large pictures wait for the small ones of a slow start. */
let mustWait: boolean | undefined

/** Whether a large picture may come by now; on a slow line it would hold up all others. */
export function useLargePictures(): boolean {
  mustWait ??= performance.getEntriesByType('resource').some(isSlowScript)
  const [isWaiting, setWaiting] = useState(mustWait)
  useEffect(() => {
    if (!isWaiting) return
    const timer = setTimeout(() => {
      mustWait = false
      setWaiting(false)
    }, SMALL_FIRST_MS)
    return () => clearTimeout(timer)
  }, [isWaiting])
  return videoQuality.get() === 'hd' || (isLargeAllowed({}) && !isWaiting)
}

/** Not every browser tells how quick its line is; the scripts that have just come do. */
const isSlowScript = (file: PerformanceEntry) =>
  file instanceof PerformanceResourceTiming &&
  file.name.endsWith('.js') &&
  file.responseEnd - file.responseStart > SLOW_SCRIPT_MS

/** About how wide the pictures of a story are drawn, in the device's own pixels. */
export function artRenderWidth(width: number, height: number, pixelRatio: number): number {
  const w = width > 0 ? width : PHONE.width
  const h = height > 0 ? height : PHONE.height
  const ratio = pixelRatio > 0 ? clamp(pixelRatio, 1, 3) : 1
  return Math.round(cssWidth(w, h) * ratio)
}

function cssWidth(w: number, h: number): number {
  if (w <= h) return w >= 600 ? w : Math.max(w, Math.min(0.56 * h, 1.25 * w))
  return h >= 600 ? Math.min(h, Math.max(0.6 * w, 0.86 * h)) : Math.min(h, 0.52 * w)
}
