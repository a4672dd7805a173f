import type { ComponentType } from 'preact'
import { useCallback, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { type TextKey, translate } from '../../../core/text/catalogue'
import type { IconProps } from '../../../kit/Drawing'
import { fade } from '../../../kit/fade'
import { ColorIcon, LibraryIcon, StoriesIcon, ToysIcon, WorldIcon } from '../../../kit/icons'
import { pageScroller } from '../../../kit/viewport'

export type TabId = 'stories' | 'library' | 'play' | 'world'
export type Tab = {
  id: TabId
  label: string
  /** The name of its page. */
  title: string
  Icon: ComponentType<IconProps>
}

const tab = (id: TabId, key: TextKey, Icon: ComponentType<IconProps>, title = key): Tab => ({
  id,
  label: translate(key),
  title: translate(title),
  Icon,
})

/** The third tab is for toys while the family has a child that plays with them, else for colouring. */
export const tabsFor = (hasToys: boolean): Tab[] => [
  tab('stories', 'st.tab.stories', StoriesIcon, 'sat.stories'),
  tab('library', 'st.tab.library', LibraryIcon, 'st.bookshelf.title'),
  hasToys ? tab('play', 'st.tab.toys', ToysIcon) : tab('play', 'st.tab.color', ColorIcon),
  tab('world', 'st.tab.world', WorldIcon),
]

/** The tab on the screen; each one is found again where it was left. */
export function useTab(): [TabId, (tab: TabId) => void] {
  const [current, setCurrent] = useState<TabId>('stories')
  const places = useRef(new Map<TabId, number>())

  useLayoutEffect(() => {
    pageScroller().scrollTo({ top: places.current.get(current) ?? 0, behavior: 'instant' })
  }, [current])

  const select = useCallback((next: TabId) => {
    fade(() =>
      setCurrent((left) => {
        places.current.set(left, pageScroller().scrollTop)
        return next
      }),
    )
  }, [])
  return [current, select]
}
