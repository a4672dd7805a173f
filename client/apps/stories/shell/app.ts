import { useState } from 'preact/hooks'
import { useOverlay } from '../../../kit/back'
import { useMediaQuery } from '../../../kit/mediaQuery'
import type { SearchStart } from '../home/shelves'
import type { PlayerSource } from '../player/props'
import { usePlayerTarget } from './playerTarget'
import { useStories } from './stories'
import { tabsFor, useTab } from './tabs'

/** The screens that open above the tabs, one at a time. */
export type OverlayId =
  | 'library'
  | 'search'
  | 'order'
  | 'player'
  | 'realm'
  | 'card'
  | 'voice'
  | 'settings'
  | 'chat'
  | 'poll'
  | 'account'
  | 'likes'
  | 'who'
  | 'whatsNew'

const WIDE = '(min-width: 1024px) and (min-height: 541px)'

/** What the tabs and the overlays share, and the ways from one to another. */
export function useApp() {
  const { current: overlay, open, close } = useOverlay<OverlayId>()
  const [tab, selectTab] = useTab()
  const [shelf, setShelf] = useState<string>()
  const [searchStart, setSearchStart] = useState<SearchStart>()
  const stories = useStories(overlay === 'order')
  const player = usePlayerTarget(stories.library, stories.family.own)

  return {
    ...stories,
    player,
    overlay,
    open,
    close,
    tab,
    selectTab,
    tabs: tabsFor(stories.hasToys),
    /** The tabs stand in a bar at the top, in place of the dock. */
    isWide: useMediaQuery(WIDE),

    openPlayer(id: string, source?: PlayerSource) {
      player.choose(id, source)
      open('player')
    },
    /** Which shelf the library sheet lists; none for all of it. */
    shelf,
    openLibrary(wanted?: string) {
      setShelf(wanted)
      open('library')
    },
    searchStart,
    openSearch(start?: SearchStart) {
      setSearchStart(start)
      open('search')
    },
    openSettings: () => open('settings'),
    pickWho: () => open('who'),
  }
}

export type App = ReturnType<typeof useApp>
