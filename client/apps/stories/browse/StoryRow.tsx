import type { ComponentChildren } from 'preact'
import type { Pictures } from '../../../../shared/stories/records'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { PlayIcon } from '../../../kit/icons'
import { Cover } from '../art/Cover'
import { opensBook } from '../art/pressedCard'
import styles from './StoryRow.module.css'

const ICON_PX = 28

type StoryRowProps = {
  story: Pictures & { id: string; title: string; lang?: string; mine?: boolean }
  /** It is what this screen puts forward. */
  isLit?: boolean
  onPress: () => void
  /** What stands above the title, and below it. */
  above?: ComponentChildren
  children?: ComponentChildren
}

/** A story in one line: a small cover, its words, and the way in. */
export const StoryRow = ({ story, isLit, onPress, above, children }: StoryRowProps) => (
  <button type="button" class={classes(styles.row, isLit && styles.lit)} onClick={opensBook(onPress)}>
    <span class={classes(controls.cut, styles.cover)}>
      <Cover id={story.cover ?? story.id} art={story.art} night={story.mine} size={ICON_PX} still eager />
    </span>
    <span class={styles.words}>
      {above}
      <span class={classes(isLit && controls.storyTitle, styles.title)} lang={story.lang} dir="auto">
        {story.title}
      </span>
      {children}
    </span>
    <span class={styles.go}>
      <PlayIcon />
    </span>
  </button>
)
