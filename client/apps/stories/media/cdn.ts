/** Which host the pictures and sounds come from: the quickest that works, for as long as the page lives. */

import type { StoryLibrary } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { createStore, useStore } from '../../../core/platform/store'
import { probeCdn } from '../../../core/reports/probe'
import { apiUrl, hostNameOf, setMediaHost } from '../../../core/request/hosts'

/** `base` is none when files come straight from the service; `confirmed` once a file came that way. */
type CdnState = { base: string | null; confirmed: boolean }

/** How long the race waits for the service itself. */
const RACE_MS = 5_000
/** A media host may still win this long after the service answered. */
const SHORTEST_GRACE_MS = 300
const GRACE_SHARE = 0.5

let bases: string[] = []
let hasLibrary = false
let preferred: string | null = null
let isDirect = false
let hasRaced = false
const failed = new Set<string>()
/** The hosts that a file came from; none stands for the service itself. */
const confirmed = new Set<string | null>()
/** The first failure of each host, told only once another file has shown that the network works. */
const untold = new Map<string, { label: string; url: string }>()
const lastUrls = new Map<string, string>()

let published: CdnState | null = null
const announced = createStore<CdnState | null>(null)
export const cdnState = (): CdnState | null => published
/** Draws a component again when files come from another host. */
export const useMediaHost = () => useStore(announced)

function choose(skip: readonly string[] = []): string | null {
  if (isDirect) return null
  const candidates = preferred === null ? bases : [preferred, ...bases]
  return candidates.find((base) => bases.includes(base) && !failed.has(base) && !skip.includes(base)) ?? null
}

function publish() {
  if (!hasLibrary) return
  const base = choose()
  const next = { base, confirmed: confirmed.has(base) }
  if (published?.base === next.base && published.confirmed === next.confirmed) return
  if (next.confirmed) setMediaHost(next.base ?? '')
  published = next
  // A library may be taken while a screen is drawn; its listeners must not be drawn in the midst of that.
  queueMicrotask(() => announced.set(published))
}

/** Takes the hosts that a library names; the first one that comes online lets them race. */
export function setupCdnChoice(library: Pick<StoryLibrary, 'cdns' | 'cdn' | 'stories' | 'ofDay'>) {
  bases = library.cdns ?? (library.cdn ? [library.cdn] : [])
  hasLibrary = true
  publish()
  if (!navigator.onLine || hasRaced || bases.length === 0) return
  const { stories, ofDay } = library
  const art = (stories.find((story) => story.id === ofDay) ?? stories[0])?.art
  if (art) void quietly(() => race(`/stories/art/${encodeURIComponent(art)}`))
}

async function race(path: string) {
  hasRaced = true
  const loads = new AbortController()
  const start = performance.now()
  let timer: ReturnType<typeof setTimeout>
  let isServiceIn = false
  const isAnyLeft = () => bases.some((base) => !failed.has(base))
  const end = () => {
    clearTimeout(timer)
    loads.abort()
  }
  timer = setTimeout(end, RACE_MS)

  const runBase = async (base: string) => {
    const url = `${base}/api${path}`
    try {
      await loadWhole(url, loads.signal)
    } catch {
      // A load that the end of the race cut off says nothing about its host.
      if (loads.signal.aborted) return
      markCdnFailed('проба', base, url)
      if (!isServiceIn || isAnyLeft()) return
      isDirect = true
      publish()
      return end()
    }
    if (loads.signal.aborted) return
    preferred = base
    isDirect = false
    publish()
    end()
  }

  const runService = async () => {
    await loadWhole(apiUrl(path), loads.signal)
    if (loads.signal.aborted) return
    const tookMs = performance.now() - start
    isServiceIn = true
    isDirect = true
    publish()
    if (!isAnyLeft()) return end()
    clearTimeout(timer)
    timer = setTimeout(end, Math.max(GRACE_SHARE * tookMs, SHORTEST_GRACE_MS))
  }

  await Promise.all([...bases.filter((base) => !failed.has(base)).map(runBase), quietly(runService)])
}

async function loadWhole(url: string, signal: AbortSignal) {
  const response = await fetch(url, { signal })
  if (!response.ok) throw new Error(`media ${response.status}`)
  await response.blob()
}

/** The address of a picture or sound on the chosen host, without the ones to skip. */
export function mediaUrl(path: string, skip: readonly string[] = []): string {
  const base = choose(skip)
  if (base === null) return apiUrl(path)
  const url = `${base}/api${path}`
  lastUrls.set(base, url)
  return url
}

/** For files that are always asked of the service: `q` tells it which host to send them from. */
export function cdnQuery(skip: readonly string[] = []): { q: string; base: string | null } {
  const base = choose(skip)
  if (base === null) return { q: '&direct=1', base }
  const index = bases.indexOf(base)
  return { q: index === 0 ? '' : `&cdn=${index}`, base }
}

export const cdnBaseOf = (url: string): string | undefined =>
  bases.find((base) => url.startsWith(`${base}/api/`))

/** The same file on the next host that may work; an address on no media host stays as it is. */
export function nextCdnUrl(url: string, skip: readonly string[] = []): string {
  const base = cdnBaseOf(url)
  return base === undefined ? url : mediaUrl(url.slice(`${base}/api`.length), skip)
}

export function markCdnFailed(label: string, base: string, url = '') {
  if (!failed.has(base)) untold.set(base, { label, url })
  failed.add(base)
  publish()
}

/** Whether the address lay on a media host, which is then skipped for the rest of the run. */
export function reportImageFailure(url: string, label = 'картинка'): boolean {
  const base = cdnBaseOf(url)
  if (base === undefined) return false
  markCdnFailed(label, base, url)
  return true
}

/** A file came. With its path, its host counts as working; other hosts' failures are told now. */
export function markCdnOk(url = '', path?: string) {
  if (path !== undefined) {
    const base = cdnBaseOf(url) ?? (url === apiUrl(path) ? null : undefined)
    if (base !== undefined) confirmed.add(base)
    publish()
  }
  for (const [base, failure] of untold) {
    if (url.startsWith(`${base}/`)) continue
    untold.delete(base)
    const failedUrl = failure.url || lastUrls.get(base)
    if (failedUrl) void quietly(() => probeCdn(failedUrl, failure.label, hostNameOf(base)))
  }
}

/** Points a picture that failed to load to the next host; false when there is none to change to. */
export function retryImageOnCdn(image: HTMLImageElement): boolean {
  const { src } = image
  if (!reportImageFailure(src)) return false
  image.src = nextCdnUrl(src)
  return true
}
