import { useEffect, useState } from 'preact/hooks'

/** Windows with room for something beside the picture. The styles hold the same measures. */
export const WIDE_LANDSCAPE = '(min-width: 1000px) and (orientation: landscape)'
export const WIDER_LANDSCAPE = '(min-width: 1180px) and (orientation: landscape)'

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
