/*
 * Lists the stories saved on the device under a notice, and plays the one that is pressed. It
 * doesn't look at the network itself: Home draws it only while offline.
 */
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { DownloadIcon } from '../../../kit/icons'
import { Tile } from '../browse/Tile'
import tiles from '../browse/tiles.module.css'
import { useSavedStories } from '../content/saved'
import styles from './Home.module.css'

const ICON_PX = 36

/** Without a network: the stories that are on this device. */
export function OfflineShelf({ onPlay }: { onPlay: (storyId: string) => void }) {
  const saved = useSavedStories()
  // With nothing saved the notice goes as well, as it would stand above an empty shelf.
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
            <Tile
              key={story.id}
              story={story}
              line={translate('st.min', { n: story.minutes })}
              size={ICON_PX}
              isStill
              onPress={() => onPlay(story.id)}
            />
          ))}
        </div>
      </section>
    </div>
  )
}
