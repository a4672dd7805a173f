/*
 * Draws the tab buttons and tells the stylesheet, through data attributes and two custom
 * properties, how they stand. One effect follows the page's scroll and sets isMini; the other
 * answers a new current tab with the full-size dock, marked as moving for a moment. The choice
 * itself belongs to the caller: a tap only calls onSelect, and the dock follows once current
 * changes.
 */
import { useEffect, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { pageScroller } from '../../../kit/viewport'
import styles from './Dock.module.css'
import type { Tab, TabId } from './tabs'

/** How far a scroll step must go to count as a wish for more room, or for the labels back. */
const STEP_PX = 4
const TOP_PX = 60
const MOVING_MS = 220
const ICON_PX = 25

type TabsProps = { tabs: Tab[]; current: TabId; onSelect: (tab: TabId) => void }

/** The tabs under the thumb; while the page is scrolled down they make room. */
export function Dock({ tabs, current, onSelect }: TabsProps) {
  const [isMini, setMini] = useState(false)
  const [isMoving, setMoving] = useState(false)

  useEffect(() => {
    const page = pageScroller()
    let last = page.scrollTop
    const follow = () => {
      const at = page.scrollTop
      // A step is measured from the last scroll event: after 100, a move to 105 shrinks the dock,
      // while 103 changes nothing and becomes the next starting point.
      if (at > last + STEP_PX && at > TOP_PX) setMini(true)
      else if (at < last - STEP_PX || at < TOP_PX) setMini(false)
      last = at
    }
    page.addEventListener('scroll', follow, { passive: true })
    return () => page.removeEventListener('scroll', follow)
  }, [])

  useEffect(() => {
    setMini(false)
    setMoving(true)
    // The cleanup drops this timer, so a second change of tab gets its full 220 ms.
    const timer = setTimeout(setMoving, MOVING_MS, false)
    return () => clearTimeout(timer)
  }, [current])

  // A current tab that isn't in the list gives -1, which is lifted to 0, the first tab.
  const index = Math.max(
    0,
    tabs.findIndex((tab) => tab.id === current),
  )
  return (
    <>
      <div class={styles.fade} aria-hidden="true" />
      <nav
        class={styles.dock}
        style={{ '--n': tabs.length, '--i': index }}
        data-mini={isMini || undefined}
        data-moving={isMoving || undefined}
        aria-label={translate('sat.stories')}
      >
        {tabs.map(({ id, label, Icon }) => (
          <button
            key={id}
            type="button"
            aria-current={id === current ? 'page' : undefined}
            onClick={() => onSelect(id)}
          >
            <Icon size={ICON_PX} />
            <span>{label}</span>
          </button>
        ))}
      </nav>
    </>
  )
}
