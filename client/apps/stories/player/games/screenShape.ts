import { useEffect, useState } from 'preact/hooks'

/** A touch screen whose shorter side is below this is a phone's. */
const PHONE_PX = 600

/** How the picture of a play story fits: it covers the window, stands in a higher one, or the phone is to be turned. */
export type ScreenShape = 'covered' | 'framed' | 'turn'

function screenShape(): ScreenShape {
  if (innerHeight <= innerWidth) return 'covered'
  const short = Math.min(screen.width, screen.height)
  const isPhone = short < PHONE_PX && matchMedia('(pointer: coarse)').matches
  // A narrow part of the screen, or of another page, can't be turned.
  return isPhone && window.top === window && innerWidth >= short ? 'turn' : 'framed'
}

export function useScreenShape(): ScreenShape {
  const [shape, setShape] = useState(screenShape)
  useEffect(() => {
    const look = () => setShape(screenShape())
    look()
    addEventListener('resize', look)
    return () => removeEventListener('resize', look)
  }, [])
  return shape
}
