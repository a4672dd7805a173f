import { useEffect, useState } from 'preact/hooks'

/** Windows with room for something beside the picture. The styles hold the same measures. */
export const WIDE_LANDSCAPE = '(min-width: 1000px) and (orientation: landscape)'
export const WIDER_LANDSCAPE = '(min-width: 1180px) and (orientation: landscape)'
/** A phone that lies on its side. */
export const PHONE_ASIDE = '(min-width: 35rem) and (max-height: 33.75rem)'

/** The smallest phones. */
export const SMALL_PHONE = '(max-width: 22rem)'

/** Windows with room for a sheet that stands as a card, or for a grid. The styles hold the same measures. */
export const CARD_WINDOW = '(min-width: 43.75rem) and (min-height: 34rem)'

/** Whether the window is as the query says, also once it has changed. */
export function useMediaQuery(query: string): boolean {
  const [isMatching, setMatching] = useState(() => matches(query))
  useEffect(() => {
    if (typeof matchMedia === 'undefined') return
    const list = matchMedia(query)
    const update = () => setMatching(list.matches)
    update()
    list.addEventListener('change', update)
    return () => list.removeEventListener('change', update)
  }, [query])
  return isMatching
}

const matches = (query: string) => typeof matchMedia !== 'undefined' && matchMedia(query).matches
