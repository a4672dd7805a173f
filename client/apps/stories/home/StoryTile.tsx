/** A story of the library, as it stands on a shelf, in a sheet and among the finds of a search. */

import type { LibraryStory } from '../../../../shared/stories/records'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Cover } from '../art/Cover'
import { heardPartCount, isWorldFresh } from '../content/heard'
import { badgeSide, FreshWorldBadge, WorldFaces } from '../world/faces'
import { Facts } from './Facts'
import type { Listener } from './listener'
import tiles from './tiles.module.css'

const LAST_ENTRANCE = 5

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

export function StoryTile({ story, listener, line, size, hasProgress, entrance }: StoryTileProps) {
  const { series, world } = story
  const heard = hasProgress ? heardPartCount(story, listener.heard) : 0
  const parts = series?.parts.length ?? 0
  const hasFaces = Boolean(world?.faces?.length)
  return (
    <button
      type="button"
      class={classes(tiles.tile, entrance !== undefined && tiles.entering)}
      style={entrance === undefined ? undefined : { '--entrance': Math.min(entrance, LAST_ENTRANCE) }}
      onClick={() => listener.open(story)}
    >
      <span class={series ? tiles.pile : undefined}>
        <span class={classes(controls.cut, tiles.cut)}>
          <Cover
            id={story.cover ?? story.id}
            art={story.art}
            anim={story.anim}
            warmHd={story.imgHd}
            size={size}
          >
            {world && hasFaces && <WorldFaces faces={world.faces} />}
            {world && isWorldFresh(world, listener.seen) && <FreshWorldBadge />}
            <span class={tiles.badges} data-side={badgeSide('start', hasFaces)}>
              {story.ofDay && <Badge>{translate('st.lib.ofDay')}</Badge>}
              {heard > 0 && heard < parts && (
                <Badge>{translate('st.lib.heard', { k: heard, n: parts })}</Badge>
              )}
            </span>
          </Cover>
        </span>
      </span>
      <span class={tiles.title}>{story.title}</span>
      <Facts text={line} />
    </button>
  )
}

const Badge = ({ children }: { children: string }) => (
  <span class={classes(controls.badge, tiles.plain)}>{children}</span>
)

/** How long a story is: the parts of a series, else the minutes. */
export const lengthText = ({ series, minutes }: Pick<LibraryStory, 'series' | 'minutes'>): string =>
  series ? translatePlural('st.lib.parts', series.parts.length) : translate('st.min', { n: minutes })

export const tileSubtitle = (story: LibraryStory): string =>
  `${translate('st.tile.age', { n: story.age })} · ${lengthText(story)}`
