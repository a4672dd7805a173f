/** The line art of colouring pages, kept close at hand. */

import { coloringUrl } from '../content/links'

const MOST_KEPT = 64
const AT_ONCE = 4

const blobs = new Map<string, Blob>()
const requests = new Map<string, Promise<Blob>>()
const warmed = new Set<string>()
/** Whether the page's picture is wanted in the browser's own cache as well. */
const queue = new Map<string, boolean>()
let running = 0
let generation = 0

function keptBlob(page: string): Blob | undefined {
  const blob = blobs.get(page)
  if (!blob) return undefined
  // The map's order is the order of use.
  blobs.delete(page)
  blobs.set(page, blob)
  return blob
}

export function fetchPageBlob(page: string): Promise<Blob> {
  const kept = keptBlob(page)
  if (kept) return Promise.resolve(kept)
  const running = requests.get(page)
  if (running) return running
  const request = download(page).finally(() => {
    if (requests.get(page) === request) requests.delete(page)
  })
  requests.set(page, request)
  return request
}

async function download(page: string): Promise<Blob> {
  const own = generation
  const response = await fetch(coloringUrl(page))
  if (!response.ok) throw new Error(`coloring ${response.status}`)
  const blob = await response.blob()
  if (own === generation) keep(page, blob)
  return blob
}

function keep(page: string, blob: Blob) {
  const [oldest] = blobs.keys()
  if (blobs.size >= MOST_KEPT && oldest !== undefined) blobs.delete(oldest)
  blobs.set(page, blob)
}

function warm(page: string) {
  if (warmed.has(page) || typeof Image === 'undefined') return
  warmed.add(page)
  const image = new Image()
  image.decoding = 'async'
  image.src = coloringUrl(page)
}

/** Gets pages ahead of need, four at a time. */
export function prefetchPages(pages: readonly (string | undefined)[], isWarmed: boolean) {
  if (!navigator.onLine) return
  for (const page of pages) {
    if (!page) continue
    if (!keptBlob(page)) queue.set(page, isWarmed || queue.get(page) === true)
    else if (isWarmed) warm(page)
  }
  pump()
}

export const prefetchColoringPage = (page: string) => prefetchPages([page], false)

function pump() {
  while (navigator.onLine && running < AT_ONCE) {
    const [next] = queue
    if (!next) return
    const [page, isWarmed] = next
    queue.delete(page)
    if (keptBlob(page)) {
      if (isWarmed) warm(page)
      continue
    }
    void getAhead(page, isWarmed)
  }
}

async function getAhead(page: string, isWarmed: boolean) {
  running++
  const own = generation
  try {
    await fetchPageBlob(page)
    if (isWarmed && own === generation) warm(page)
  } catch {
    // Whoever opens the page asks again.
  }
  running--
  pump()
}

/** Answers that are under way now will be kept by nobody. */
export function resetPages() {
  generation++
  blobs.clear()
  requests.clear()
  warmed.clear()
  queue.clear()
}
