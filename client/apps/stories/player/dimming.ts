/*
 * Decides when a page may go dark, and counts the quiet time until it does. The theme on the root
 * element and the state of the player together give mayDim; while that holds, a timer runs and
 * each touch, move or key starts it anew. A change of theme reaches the timer through state, by
 * way of an observer.
 */
import { useCallback, useEffect, useState } from 'preact/hooks'
import { readDimDelay } from './preferences'

const WAKING_EVENTS = ['pointerdown', 'pointermove', 'keydown'] as const

type Reading = {
  playing: boolean
  isPartial: boolean
  kid: boolean
  isAtEnd: boolean
  nightLight: boolean
}

/** Dims a screen that nobody touches at night, while it reads aloud or rests on its last page. */
export function useDimming({ playing, isPartial, kid, isAtEnd, nightLight }: Reading) {
  const [isDimmed, setDimmed] = useState(false)
  const theme = usePageTheme()
  const mayDim = theme === 'dark' && !kid && !nightLight && (isAtEnd || (playing && !isPartial))

  useEffect(() => {
    // A change of any dependency lights the screen first, so a pause or a new theme does not leave
    // it dark.
    setDimmed(false)
    const delayMs = readDimDelay() * 1000
    // A delay of 0 switches dimming off.
    if (!mayDim || delayMs === 0) return
    let timer = setTimeout(setDimmed, delayMs, true)
    const wake = () => {
      clearTimeout(timer)
      setDimmed(false)
      timer = setTimeout(setDimmed, delayMs, true)
    }
    // Listening in the capture phase on the window hears a touch even when an element below stops
    // it. Removal needs the same flag to match.
    for (const event of WAKING_EVENTS) addEventListener(event, wake, true)
    return () => {
      clearTimeout(timer)
      for (const event of WAKING_EVENTS) removeEventListener(event, wake, true)
    }
  }, [mayDim, playing, isAtEnd])

  return { isDimmed, wake: useCallback(() => setDimmed(false), []) }
}

function usePageTheme() {
  const [theme, setTheme] = useState(readPageTheme)
  useEffect(() => {
    const watch = new MutationObserver(() => setTheme(readPageTheme()))
    watch.observe(document.documentElement, { attributeFilter: ['data-theme'] })
    return () => watch.disconnect()
  }, [])
  return theme
}

const readPageTheme = () => document.documentElement.dataset.theme
