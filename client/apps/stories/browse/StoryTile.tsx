/** A story of the library, as it stands on a shelf, in a sheet and among the finds of a search. */

import type { LibraryStory } from '../../../../shared/stories/records'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { heardPartCount } from '../content/heard'
import { isWorldFresh } from '../content/worldsSeen'
import type { Listener } from './listener'
import { Tile } from './Tile'
import tiles from './tiles.module.css'
import { badgeSide, FreshWorldBadge, WorldFaces } from './worldFaces'

type StoryTileProps = {
  story: LibraryStory
  listener: Listener
  /** The second line. */
  line: string
  /** Of the placeholder's icon, in px. */
  size: number
  /** Tells how much of a series was heard. */
  hasProgress?: boolean
  /** Which one it is of the tiles that have just joined a row: they slide in one after another. */
  entrance?: number
}

export function StoryTile({ story, listener, hasProgress, ...look }: StoryTileProps) {
  const { series, world } = story
  const heard = hasProgress ? heardPartCount(story, listener.heard) : 0
  const parts = series?.parts.length ?? 0
  const hasFaces = Boolean(world?.faces.length)
  return (
    <Tile {...look} story={story} isPile={series !== undefined} onPress={() => listener.open(story)}>
      {world && hasFaces && <WorldFaces faces={world.faces} />}
      {world && isWorldFresh(world, listener.seen) && <FreshWorldBadge />}
      <span class={tiles.badges} data-side={badgeSide('start', hasFaces)}>
        {story.ofDay && <Badge>{translate('st.lib.ofDay')}</Badge>}
        {heard > 0 && heard < parts && <Badge>{translate('st.lib.heard', { k: heard, n: parts })}</Badge>}
      </span>
    </Tile>
  )
}

const Badge = ({ children }: { children: string }) => (
  <span class={classes(controls.badge, tiles.plain)}>{children}</span>
)

type Lasting = { minutes: number; series?: { parts: readonly unknown[] } }

/** How long a story is: the parts of a series, else the minutes. */
export const lengthText = ({ series, minutes }: Lasting): string =>
  series ? translatePlural('st.lib.parts', series.parts.length) : translate('st.min', { n: minutes })

export const tileSubtitle = (story: LibraryStory): string =>
  `${translate('st.tile.age', { n: story.age })} · ${lengthText(story)}`
