import type { ComponentType } from 'preact'
import { type TextKey, translate } from '../../../core/text/catalogue'
import type { IconProps } from '../../../kit/Drawing'
import { ColorIcon, LibraryIcon, StoriesIcon, ToysIcon, WorldIcon } from '../../../kit/icons'

export type TabId = 'stories' | 'library' | 'play' | 'world'
export type Tab = { id: TabId; label: string; Icon: ComponentType<IconProps> }

const tab = (id: TabId, key: TextKey, Icon: ComponentType<IconProps>): Tab => ({
  id,
  label: translate(key),
  Icon,
})

/** The third tab is for toys while the family has a child that plays with them, else for colouring. */
export const tabsFor = (hasToys: boolean): Tab[] => [
  tab('stories', 'st.tab.stories', StoriesIcon),
  tab('library', 'st.tab.library', LibraryIcon),
  hasToys ? tab('play', 'st.tab.toys', ToysIcon) : tab('play', 'st.tab.color', ColorIcon),
  tab('world', 'st.tab.world', WorldIcon),
]
