import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { DownloadIcon } from '../../../kit/icons'
import { Cover } from '../art/Cover'
import { useSavedStories } from '../content/saved'
import styles from './Home.module.css'
import tiles from './tiles.module.css'

/** Without a network: the stories that are on this device. */
export function OfflineShelf({ onPlay }: { onPlay: (storyId: string) => void }) {
  const saved = useSavedStories()
  if (saved.length === 0) return null
  return (
    <div class={styles.offline}>
      <p class={styles.notice} role="status">
        <DownloadIcon />
        {translate('st.dl.offline')}
      </p>
      <section class={tiles.shelf}>
        <h2 class={controls.label}>{translate('st.dl.shelf')}</h2>
        <div class={tiles.row}>
          {saved.map((story) => (
            <button key={story.id} type="button" class={tiles.tile} onClick={() => onPlay(story.id)}>
              <span class={classes(controls.cut, tiles.cut)}>
                <Cover id={story.cover ?? story.id} art={story.art} night={story.mine} size={36} />
              </span>
              <span class={tiles.title}>{story.title}</span>
              <small>{translate('st.min', { n: story.minutes })}</small>
            </button>
          ))}
        </div>
      </section>
    </div>
  )
}
