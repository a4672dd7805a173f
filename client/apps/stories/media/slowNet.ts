/** Notices that pictures come too slowly for a story to flow. */

export const SLOW_WAIT_MS = 3_500

const RESUME_GRACE_MS = 3_000
/** Quicker than this, a file came from the cache. */
const CACHE_MS = 40
const JUDGED_BYTES = 50_000
const DECISIVE_BYTES = 120_000
const SLOW_BYTES_PER_S = 250_000
const GOOD_BYTES_PER_S = 375_000

export type LoadSample = {
  id: string
  bytes: number
  ms: number
  backgrounded: boolean
  failed?: boolean
  timedOut?: boolean
}

/** Whether a key names something that moves: a slow one is seen at once. */
export const isAnimKey = (key: string) => /:anim(Hd|Wide)?$|:spot:/.test(key)

/**
 * How long the network took for a file that has come whole, in ms; nothing while it is still on its way. A page that is
 * busy gets the file later than that, and a busy phone is no slow network.
 */
export function networkMs(url: string): number | undefined {
  const arrivals = performance.getEntriesByName(new URL(url, location.href).href, 'resource')
  const last = arrivals.at(-1)
  if (!(last instanceof PerformanceResourceTiming) || last.responseEnd <= 0) return undefined
  return last.responseEnd - (last.requestStart || last.startTime)
}

const isOffline = () => typeof navigator !== 'undefined' && navigator.onLine === false
const isHidden = () => typeof document !== 'undefined' && document.hidden

/** Tells once, at most, that the network is slow; dispose of it with the story. */
export class SlowNetDetector {
  triggered = false
  slowSamples = 0
  active: boolean
  onSlow: () => void
  private wasHidden = isHidden()
  private resumedUntil = 0
  private stopVis: (() => void) | undefined

  constructor({ active, onSlow }: { active: boolean; onSlow: () => void }) {
    this.active = active
    this.onSlow = onSlow
    if (!active || typeof document === 'undefined') return
    // The browser notes the times of some hundred files only, and then of none that come later.
    performance.clearResourceTimings()
    const watch = () => {
      if (document.hidden) this.fallAsleep()
      else if (this.wasHidden) this.wakeUp()
    }
    document.addEventListener('visibilitychange', watch)
    this.stopVis = () => document.removeEventListener('visibilitychange', watch)
  }

  dispose() {
    this.stopVis?.()
    this.stopVis = undefined
  }

  /** Whether a wait says something about the network: the page is seen, and not only just again. */
  isAwakeWindow(): boolean {
    if (isHidden()) this.fallAsleep()
    else if (this.wasHidden) this.wakeUp()
    else if (Date.now() < this.resumedUntil) this.slowSamples = 0
    else return true
    return false
  }

  fire() {
    if (!this.active || this.triggered || isOffline() || !this.isAwakeWindow()) return
    this.triggered = true
    this.onSlow()
  }

  reportSlowWait(ms = SLOW_WAIT_MS) {
    if (ms >= SLOW_WAIT_MS) this.fire()
  }

  record(sample: LoadSample) {
    const { id, bytes, ms, failed } = sample
    if (sample.backgrounded || !this.active || this.triggered || isOffline()) return
    if (!this.isAwakeWindow()) return
    if (!failed && bytes > 0 && ms < CACHE_MS) return
    if (sample.timedOut) return this.fire()
    if (failed) return isAnimKey(id) ? this.fire() : undefined
    if (isAnimKey(id) && ms >= SLOW_WAIT_MS) return this.fire()
    if (bytes < JUDGED_BYTES || ms <= 0) return
    this.judgeRate(bytes, bytes / (ms / 1000))
  }

  private judgeRate(bytes: number, bytesPerSecond: number) {
    if (bytesPerSecond >= GOOD_BYTES_PER_S) this.slowSamples = Math.max(0, this.slowSamples - 1)
    if (bytesPerSecond >= SLOW_BYTES_PER_S) return
    if (bytes >= DECISIVE_BYTES || this.slowSamples >= 1) this.fire()
    else this.slowSamples++
  }

  private fallAsleep() {
    this.wasHidden = true
    this.slowSamples = 0
  }

  private wakeUp() {
    this.wasHidden = false
    this.resumedUntil = Date.now() + RESUME_GRACE_MS
    this.slowSamples = 0
  }
}
