import { useLayoutEffect, useState } from 'preact/hooks'
import { newUuid } from '../core/platform/app'
import { useRedraw } from '../core/platform/store'
import {
  depthNow,
  entryNow,
  goBack,
  landings,
  liveNestedIds,
  type OverlayState,
  openNestedCount,
  whenAtRest,
} from './back'

/** An overlay and what it shows: a story, a hero, nothing more than itself. */
export type OverlayScreen = { overlay: string }

/**
 * The shell's overlays, one at a time on the screen. Each entry of the history keeps what its overlay shows, so that
 * a step back leads to the story that was open there. Used once, by the shell.
 */
export function useOverlay<Screen extends OverlayScreen = OverlayScreen>() {
  const redraw = useRedraw()
  const [navigation] = useState(() => overlayNavigation<Screen>(redraw))
  useLayoutEffect(navigation.start, [navigation])
  const { open, close, home, swap, reset } = navigation
  return { current: navigation.current(), open, close, home, swap, reset }
}

function overlayNavigation<Screen extends OverlayScreen>(changed: () => void) {
  /** What was opened since the page loaded, by the entry's `opening`. */
  const screens = new Map<string, { screen: Screen; depth: number }>()
  let current: Screen | undefined
  let nestedBelow = 0

  function show(screen: Screen | undefined) {
    if (screen === current) return
    current = screen
    changed()
  }

  /** Gives the screen an entry's state, for a new entry or in the place of the current one. */
  function entryFor(screen: Screen, depth: number): OverlayState {
    const opening = newUuid()
    screens.set(opening, { screen, depth })
    return { overlay: screen.overlay, opening, depth }
  }

  /** The overlay stays in its entry and shows something else. */
  function turnTo(screen: Screen) {
    const { opening = '' } = entryNow()
    const opened = screens.get(opening)
    if (opened) opened.screen = screen
    show(screen)
  }

  function land() {
    const { nested, overlay, opening = '' } = entryNow()
    // Its sheet is gone; nobody would see this step.
    if (nested && !liveNestedIds.has(nested)) return goBack(1)
    const screen = screens.get(opening)?.screen
    show(screen)
    // Closed while another covered it, or left over from before the page was loaded again: there is nothing to show.
    if (overlay && !screen) goBack(1)
  }

  function reset() {
    const { nested, overlay } = entryNow()
    if (nested || overlay) history.replaceState(null, '')
    show(undefined)
  }

  return {
    current: () => current,
    start() {
      reset()
      landings.add(land)
      return () => landings.delete(land)
    },
    /** Opens an overlay; the one that is open already turns to what it is to show now. */
    open(screen: Screen) {
      whenAtRest(() => {
        if (screen.overlay === current?.overlay) return turnTo(screen)
        if (!current) nestedBelow = openNestedCount
        history.pushState(entryFor(screen, depthNow() + 1), '')
        show(screen)
      })
    },
    /**
     * Closes this screen and the sheets that opened in it. No other one: a parent may have left it long ago, when the
     * work is done that was to close it.
     */
    close(screen: Screen) {
      whenAtRest(() => {
        if (screen === current) return goBack(1 + openNestedCount - nestedBelow)
        for (const [opening, covered] of screens) {
          if (covered.screen === screen && covered.depth < depthNow()) screens.delete(opening)
        }
      })
    },
    /** Back to the page itself, whatever is open. */
    home() {
      whenAtRest(() => {
        if (depthNow() > 0) goBack(depthNow())
      })
    },
    /** Puts another overlay in the place of the current one. */
    swap(screen: Screen) {
      whenAtRest(() => {
        if (screen.overlay === current?.overlay) return turnTo(screen)
        const replace = () => {
          history.replaceState(entryFor(screen, depthNow()), '')
          show(screen)
        }
        const nested = openNestedCount - nestedBelow
        if (nested <= 0) return replace()
        goBack(nested)
        whenAtRest(replace)
      })
    },
    /** Forgets the overlay without a step in the history. */
    reset,
  }
}
