/** The pictures that came in this run: they show again at once, without a fade. */

import type { LibraryStory } from '../../../../shared/stories/records'
import { artUrl, isLocalArtOnly } from '../media/addresses'

const loaded = new Set<string>()
export const isArtLoaded = (url: string) => loaded.has(url)
export const markArtLoaded = (url: string) => {
  loaded.add(url)
}
export const forgetArtLoaded = (url: string) => {
  loaded.delete(url)
}

const WARM_COVERS_AT_ONCE = 3
const WARM_HD_AT_ONCE = 2

/** A host that never answers would hold up all pictures after this one. */
const LONGEST_WARMING_MS = 15_000

/** A large picture that takes longer than this comes over a line that has better things to do. */
const SLOW_HD_MS = 1_500

/** Loads a picture before anyone looks; settles when it came, failed, or takes too long. */
export function warm(url: string, priority: 'auto' | 'low' = 'auto'): Promise<void> {
  return new Promise((resolve) => {
    const image = new Image()
    image.fetchPriority = priority
    image.onload = () => {
      markArtLoaded(url)
      resolve()
    }
    image.onerror = () => resolve()
    image.src = url
    setTimeout(resolve, LONGEST_WARMING_MS)
  })
}

/** Works through addresses, so many at a time; a call for one that waits already joins it. */
export function warmQueue(atOnce: number, isOnceOnly: boolean, load: (url: string) => Promise<void>) {
  const jobs = new Map<string, Promise<void>>()
  const waiting: (() => void)[] = []
  let running = 0

  const startNext = () => {
    if (running >= atOnce) return
    waiting.shift()?.()
  }
  return (url: string): Promise<void> => {
    const job = jobs.get(url)
    if (job) return job
    const next = new Promise<void>((resolve) => {
      waiting.push(async () => {
        running++
        if (!isArtLoaded(url)) await load(url)
        running--
        if (!isOnceOnly) jobs.delete(url)
        resolve()
        startNext()
      })
    })
    jobs.set(url, next)
    startNext()
    return next
  }
}

const warmCover = warmQueue(WARM_COVERS_AT_ONCE, false, warm)

let isLineBusy = false
const warmHd = warmQueue(WARM_HD_AT_ONCE, true, async (url) => {
  if (isLineBusy) return
  const start = performance.now()
  await warm(url, 'low')
  isLineBusy ||= performance.now() - start > SLOW_HD_MS
})

/** The addresses of the covers that haven't come yet. */
export function missingCovers(arts: readonly (string | undefined)[], isDirect = false): string[] {
  const urls = arts.flatMap((art) => (art ? artUrl(art, 'still', isDirect) : []))
  return [...new Set(urls)].filter((url) => !isArtLoaded(url))
}

/** Loads the covers that are about to be seen; resolves when all of them have settled. */
export async function prefetchCovers(arts: readonly (string | undefined)[], isDirect = false): Promise<void> {
  await Promise.all(missingCovers(arts, isDirect).map(warmCover))
}

/** So many faces of a world stand on the covers of its stories. */
export const MOST_FACES = 3

/** What the tile of a library's story shows. */
export const tilePictures = ({ art, world }: Pick<LibraryStory, 'art' | 'world'>) => [
  art,
  ...(world?.faces.slice(0, MOST_FACES) ?? []),
]

/** Loads the large version of a cover that is seen, for the moment when it opens. */
export function warmHdStill(art: string | undefined, isDirect = false): void {
  if (!art || isLocalArtOnly()) return
  const url = artUrl(art, 'hd', isDirect)
  if (!isArtLoaded(url)) void warmHd(url)
}
