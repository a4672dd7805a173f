/*
 * Follows a finger that pulls Home down from its top, and opens the search when it lets go far
 * enough down. `followPulls` turns touch events of the window into a distance, and the component
 * turns that into a hint and the position of a bar. The handlers share one `pull`, which lives
 * from the first touch to its end; without it, move and end do nothing.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { hapticPress } from '../../../core/platform/device'
import { clamp } from '../../../core/platform/numbers'
import { translate } from '../../../core/text/catalogue'
import { SearchIcon } from '../../../kit/icons'
import { useLatest } from '../../../kit/latest'
import { isScrolledInside } from '../../../kit/swipe'
import { pageScroller } from '../../../kit/viewport'
import styles from './PullToSearch.module.css'

/**
 * Measured after SHARE: the finger itself has to travel more than 140 px, and past 220 px the
 * distance grows no further.
 */
const ARMED_PX = 70
const LONGEST_PX = 110
/** How far the hint follows the finger. */
const SHARE = 0.5
const AXIS_PX = 8
const TOP_PX = 2

type Hint = 'none' | 'pull' | 'release'

/** At the top of the page, a pull downwards opens the search. */
export function PullToSearch({ onSearch }: { onSearch: () => void }) {
  const [hint, setHint] = useState<Hint>('none')
  const bar = useRef<HTMLDivElement>(null)
  // The effect runs only once, so its listeners reach the callback of the newest render through
  // this.
  const latest = useLatest(onSearch)

  useEffect(
    () =>
      followPulls({
        // Takes the bar's parent for Home, so the bar has to stay a direct child of it.
        isHome: (target) => bar.current?.parentElement?.contains(target) ?? false,
        pulled(px) {
          setHint(px > ARMED_PX ? 'release' : px > 0 ? 'pull' : 'none')
          // Each step of the finger moves the bar; only another hint draws anything anew.
          bar.current?.style.setProperty('--pull', String(Math.min(1, px / ARMED_PX)))
        },
        released: () => latest.current(),
      }),
    [],
  )

  return (
    <div ref={bar} class={styles.bar} hidden={hint === 'none'} aria-hidden="true">
      <SearchIcon />
      {translate(hint === 'release' ? 'search.pull' : 'search.field')}
    </div>
  )
}

type Pull = { x: number; y: number; axis?: 'vertical' | 'horizontal'; px: number }

type Pulls = {
  /** Whether a touch is for Home itself, and not for what lies over it. */
  isHome: (target: Element) => boolean
  pulled: (px: number) => void
  released: () => void
}

function followPulls({ isHome, pulled, released }: Pulls) {
  const page = pageScroller()
  const isAtTop = () => page.scrollTop <= TOP_PX
  let pull: Pull | undefined

  function letGo() {
    pull = undefined
    pulled(0)
  }

  function start({ touches, target }: TouchEvent) {
    // A second finger ends the pull of the first.
    if (pull) letGo()
    const [touch] = touches
    if (!touch || touches.length > 1 || !(target instanceof Element) || !isAtTop()) return
    if (!isHome(target) || document.querySelector('[role="dialog"]') || isScrolledWithin(target, page)) return
    pull = { x: touch.clientX, y: touch.clientY, px: 0 }
  }

  function move({ touches: [touch] }: TouchEvent) {
    if (!pull || !touch) return
    const across = Math.abs(touch.clientX - pull.x)
    const down = touch.clientY - pull.y
    if (!pull.axis && Math.max(across, Math.abs(down)) > AXIS_PX) {
      // Settled once, after more than 8 px, and kept for the whole pull; a tie counts as vertical.
      pull.axis = Math.abs(down) >= across ? 'vertical' : 'horizontal'
    }
    if (pull.axis !== 'vertical') return
    // Off the top the distance is 0 and the hint goes, but the pull lives on and counts again once
    // the page is back there.
    const px = isAtTop() ? clamp(down * SHARE, 0, LONGEST_PX) : 0
    // Compares with the former distance before that is overwritten, so the tick comes once per
    // crossing and not with each move.
    if (px > ARMED_PX && pull.px <= ARMED_PX) void hapticPress()
    pull.px = px
    pulled(px)
  }

  function end(event: TouchEvent) {
    if (!pull) return
    // Has to be read before `letGo` clears the pull. A touchcancel is never armed, so an
    // interrupted touch opens nothing.
    const isArmed = pull.px > ARMED_PX && event.type === 'touchend'
    letGo()
    if (isArmed) released()
  }

  const passive = { passive: true }
  addEventListener('touchstart', start, passive)
  addEventListener('touchmove', move, passive)
  addEventListener('touchend', end, passive)
  addEventListener('touchcancel', end, passive)
  return () => {
    removeEventListener('touchstart', start)
    removeEventListener('touchmove', move)
    removeEventListener('touchend', end)
    removeEventListener('touchcancel', end)
  }
}

/** The page may be off its top by a hair. */
const isScrolledWithin = (target: Element, page: Element): boolean =>
  target !== page && page.contains(target) && isScrolledBelow(target, page)

function isScrolledBelow(target: Element, page: Element): boolean {
  let top = target
  // Climbs to the direct child of the page that holds the target, which leaves the page itself out
  // of the check.
  while (top.parentElement && top.parentElement !== page) top = top.parentElement
  return isScrolledInside(target, top)
}
