import { useState } from 'preact/hooks'
import { BASIC_PALETTE, pushRecent, WHITE } from './colours'

export type Colours = ReturnType<typeof useColours>

/** The current colour, and those at hand. */
export function useColours() {
  const [{ current, recent, isFixed }, set] = useState({
    current: BASIC_PALETTE[0] ?? WHITE,
    recent: BASIC_PALETTE,
    /** The service has named the colours of this page; a guess from its picture counts less. */
    isFixed: false,
  })
  return {
    current,
    recent,
    isFixed,
    pick(colour: string) {
      set((last) => ({
        ...last,
        current: colour,
        recent:
          colour === WHITE || last.recent.includes(colour) ? last.recent : pushRecent(last.recent, colour),
      }))
    },
    /** Lays out the colours of a page. `isLate`: the child has begun already, and keeps the colour in its hand. */
    layOut(colours: string[], how: { isFixed: boolean; isLate?: boolean }) {
      set((last) => {
        if (last.isFixed && !how.isFixed) return last
        const first = how.isLate ? undefined : colours[0]
        return { current: first ?? last.current, recent: colours, isFixed: how.isFixed }
      })
    },
    /** Another page has colours of its own. */
    release: () => set((last) => ({ ...last, isFixed: false })),
  }
}
