import { useCallback, useEffect, useMemo, useRef, useState } from 'preact/hooks'
import type { StoryLibrary } from '../../../../shared/stories/records'
import { newestOnly } from '../../../core/platform/showing'
import { useLatest } from '../../../kit/latest'
import { cachedLibrary, fetchLibrary } from '../content/library'
import { withSpokenTitles } from '../content/tales'

type LibraryWish = { years: number; who: string | null; lang: string }

/**
 * The library of the day for these children. The stored one stands there from the first paint on; the
 * newest answer for the current children takes its place.
 */
export function useLibrary({ years, who, lang }: LibraryWish, kidsKey: string, onFailure: () => void) {
  const [families, setFamilies] = useState(0)
  const wish = useMemo(
    () => ({ years, who, lang, stored: cachedLibrary(years, lang, who) ?? undefined }),
    [years, who, lang, kidsKey, families],
  )
  const [loaded, setLoaded] = useState<{ wish: LibraryWish; library: StoryLibrary }>()
  const shown = useRef<StoryLibrary>(undefined)
  const isLoaded = loaded?.wish === wish
  // With nothing for these children yet, the last shelves stay until something comes.
  shown.current = (isLoaded ? loaded.library : wish.stored) ?? shown.current

  const [ask] = useState(newestOnly)
  const latestWish = useLatest(wish)
  const reloadLibrary = useCallback(
    async (showFailure = true) => {
      // Whoever has waited for something else first may ask long after the children have changed.
      const { current: asked } = latestWish
      const request = ask()
      try {
        const library = await fetchLibrary(asked.years, asked.who, asked.lang)
        if (!request.aborted) setLoaded({ wish: asked, library })
      } catch {
        // With nothing to show, a silent failure would leave the family waiting for ever.
        const isNeeded = showFailure || !shown.current
        if (isNeeded && !request.aborted) onFailure()
      }
    },
    [ask, latestWish, onFailure],
  )
  useEffect(() => void reloadLibrary(), [reloadLibrary, wish])

  /** The shelves of a family that has left are nobody's business any more; the next ones load by themselves. */
  const forgetLibrary = useCallback(() => {
    shown.current = undefined
    setLoaded(undefined)
    setFamilies((count) => count + 1)
  }, [])
  const library = useMemo(() => shown.current && withSpokenTitles(shown.current), [shown.current])
  return { library, reloadLibrary, forgetLibrary }
}
