import { useRef, useState } from 'preact/hooks'

/** So many tiles a row begins with, and gets each time. */
export const SHELF_TILES = 10
/** A row grows when so little of it is left to scroll. */
const NEAR_END_PX = 400
/** Whoever has scrolled this far may scroll on. */
const WARM_AFTER_PX = 40

/** A row that shows the first of its items, and more whenever its end comes near. `warm` hears which come next. */
export function useGrowingRow<Item>(list: readonly Item[], warm?: (ahead: readonly Item[]) => void) {
  const [{ shown, before }, setRow] = useState({ shown: SHELF_TILES, before: SHELF_TILES })
  const grownAtWidth = useRef(0)
  const warmedTo = useRef(SHELF_TILES)

  const warmUpTo = (from: number, to: number) => {
    const end = Math.min(to, list.length)
    if (end <= warmedTo.current) return
    const ahead = list.slice(Math.max(from, warmedTo.current), end)
    warmedTo.current = end
    warm?.(ahead)
  }

  return {
    shown,
    entranceOf: (index: number) => (index >= before ? index - before : undefined),
    onScroll({ currentTarget: row }: { currentTarget: HTMLElement }) {
      const { scrollWidth, clientWidth } = row
      // Rows that run from right to left count backwards.
      const distance = Math.abs(row.scrollLeft)
      if (distance > WARM_AFTER_PX) warmUpTo(shown, shown + SHELF_TILES)
      const isNearEnd = scrollWidth - distance - clientWidth <= NEAR_END_PX
      if (!isNearEnd || scrollWidth === grownAtWidth.current || shown >= list.length) return
      grownAtWidth.current = scrollWidth
      const next = Math.min(shown + SHELF_TILES, list.length)
      setRow({ shown: next, before: shown })
      warmUpTo(next, next + SHELF_TILES)
    },
  }
}
