import { useEffect, useState } from 'preact/hooks'
import { useRedraw } from '../../../core/platform/store'

/**
 * A switch that may be pressed faster than the service answers: it shows the last wish at once, tells one wish after
 * the other, and goes back to what the service knows when it can't be told.
 */
export function useWish(isOn: boolean, tell: (isOn: boolean) => Promise<unknown>): [boolean, () => void] {
  const redraw = useRedraw()
  const [wish] = useState(() => ({ shown: isOn, told: isOn, isTelling: false }))

  useEffect(() => {
    if (wish.isTelling || wish.told === isOn) return
    wish.shown = isOn
    wish.told = isOn
    redraw()
  }, [isOn])

  async function toggle() {
    wish.shown = !wish.shown
    redraw()
    if (wish.isTelling) return
    wish.isTelling = true
    while (wish.shown !== wish.told) {
      const next = wish.shown
      try {
        await tell(next)
        wish.told = next
      } catch {
        wish.shown = wish.told
        redraw()
      }
    }
    wish.isTelling = false
  }

  return [wish.shown, () => void toggle()]
}
