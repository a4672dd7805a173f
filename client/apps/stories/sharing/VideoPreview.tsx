import { siteName } from '../../../../shared/site/site'
import type { Story } from '../../../../shared/stories/records'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { MoonIcon } from '../../../kit/moreIcons'
import { Cover } from '../art/Cover'
import { TitleLine } from './TitleLine'
import styles from './VideoPreview.module.css'

const ICON_PX = 30
/** The voice as the video draws it, in percent of the line's height. */
const WAVE = [35, 70, 50, 95, 65, 85, 45, 90, 60, 40, 75, 50]
const WAVES_APART = 4
const WAVE_DELAY_MS = 140

/** What the video will look like; it stirs while it is made. */
export function VideoPreview({ story, isMaking }: { story: Story; isMaking: boolean }) {
  return (
    <div class={classes(styles.preview, isMaking && styles.making)}>
      <p class={styles.brand}>
        <MoonIcon />
        FENWYN
      </p>
      <TitleLine story={story} />
      <span class={classes(controls.cut, styles.cover)}>
        <Cover id={story.cover ?? story.id} art={story.art} night still size={ICON_PX} />
        {isMaking && <i class={styles.sheen} />}
        <small>Fenwyn</small>
      </span>
      <span class={styles.wave} aria-hidden="true">
        {WAVE.map((percent, index) => (
          <i
            key={index}
            style={{ height: `${percent}%`, animationDelay: `${(index % WAVES_APART) * WAVE_DELAY_MS}ms` }}
          />
        ))}
      </span>
      <p class={classes(controls.storyTitle, styles.words)} lang={story.lang} dir="auto">
        {story.segments[0]?.text || story.summary}
      </p>
      <p class={styles.site}>
        <bdi>{siteName()}</bdi>
        {'\u00a0· Full HD 1080p'}
      </p>
    </div>
  )
}
