import type { ComponentChildren } from 'preact'
import type { Pictures } from '../../../../shared/stories/records'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Cover } from '../art/Cover'
import { opensBook } from '../art/pressedCard'
import { Facts } from './Facts'
import tiles from './tiles.module.css'

const LAST_ENTRANCE = 5

type TileProps = {
  story: Pictures & { id: string; title: string; lang?: string; mine?: boolean }
  /** The second line. */
  line?: string
  /** Of the placeholder's icon, in px. */
  size: number
  /** Neither moves nor loads a larger picture. */
  isStill?: boolean
  /** Lies on top of more books. */
  isPile?: boolean
  /** Which one it is of the tiles that have just joined a row: they slide in one after another. */
  entrance?: number
  onPress: () => void
  /** What stands on the cover. */
  children?: ComponentChildren
}

/** A story as every shelf shows it: its cover, its title and a line about it. */
export function Tile({ story, line, size, isStill, isPile, entrance, onPress, children }: TileProps) {
  return (
    <button
      type="button"
      class={classes(tiles.tile, entrance !== undefined && tiles.entering)}
      style={entrance === undefined ? undefined : { '--entrance': Math.min(entrance, LAST_ENTRANCE) }}
      onClick={opensBook(onPress)}
    >
      <span class={isPile ? tiles.pile : undefined}>
        <span class={classes(controls.cut, tiles.cut)}>
          <Cover
            id={story.cover ?? story.id}
            art={story.art}
            anim={story.anim}
            warmHd={!isStill && story.imgHd}
            still={isStill}
            night={story.mine}
            size={size}
          >
            {children}
          </Cover>
        </span>
      </span>
      <span class={classes(controls.storyTitle, tiles.title)} lang={story.lang} dir="auto">
        {story.title}
      </span>
      {line && <Facts text={line} />}
    </button>
  )
}
