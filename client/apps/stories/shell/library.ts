import { useCallback, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { cachedLibrary, fetchLibrary } from '../content/client'

export type LibraryWish = { years: number; who: string | null; lang: string }

/**
 * The library of the day for these children. The stored one stands there before the first paint;
 * the newest request for the current children wins.
 */
export function useLibrary(wish: LibraryWish, kidsKey: string, onFailure: () => void) {
  const [library, setLibrary] = useState(() => storedLibrary(wish))
  const current = useRef(wish)
  const shown = useRef(library)
  shown.current = library
  const newestRequest = useRef(0)

  const reloadLibrary = useCallback(
    async (showFailure = true) => {
      const request = ++newestRequest.current
      const { years, who, lang } = current.current
      try {
        const loaded = await fetchLibrary(years, who ?? undefined, lang)
        if (request === newestRequest.current) setLibrary(loaded)
      } catch {
        // With nothing to show, a silent failure would leave the family waiting for ever.
        const isNeeded = showFailure || !shown.current
        if (isNeeded && request === newestRequest.current) onFailure()
      }
    },
    [onFailure],
  )

  useLayoutEffect(() => {
    current.current = wish
    const stored = storedLibrary(wish)
    if (stored) setLibrary(stored)
    void reloadLibrary()
  }, [wish.years, wish.who, wish.lang, kidsKey, reloadLibrary])

  return { library, reloadLibrary }
}

function storedLibrary({ years, who, lang }: LibraryWish) {
  return cachedLibrary(years, lang, who ?? undefined) ?? undefined
}
