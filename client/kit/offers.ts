/** What the app offers its parent by itself waits while a child has the phone, or the room is dark. */

import { useLayoutEffect } from 'preact/hooks'
import { createStore, useStore } from '../core/platform/store'

/** How many parts of the screen hold offers back. */
const holding = createStore(0)

export function useNoOffers(isHolding: boolean) {
  // In one turn with what is drawn, so that no offer slips in between two locked stories.
  useLayoutEffect(() => {
    if (!isHolding) return
    holding.set(holding.get() + 1)
    return () => holding.set(holding.get() - 1)
  }, [isHolding])
}

export const useAreOffersHeld = () => useStore(holding) > 0
