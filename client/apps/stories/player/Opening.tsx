/** What the player shows while it has no story to read. */
import type { Story } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { BackIcon } from '../../../kit/icons'
import { Cover } from '../art/Cover'
import { soonText } from '../shell/soon'
import styles from './Opening.module.css'

type OpeningProps = {
  /** What went wrong; none while the story is on its way. */
  note?: string
  isMissing: boolean
  onRetry: () => void
  onClose: () => void
}

export function Opening({ note, isMissing, onRetry, onClose }: OpeningProps) {
  return (
    <main class={styles.screen}>
      <BackButton onClose={onClose} />
      {note === undefined ? (
        <p class={styles.moon} role="status" aria-label={translate('st.player.loading')} />
      ) : (
        <div class={styles.words}>
          <p role="alert">{note}</p>
          <button type="button" class={controls.main} onClick={isMissing ? onClose : onRetry}>
            {translate(isMissing ? 'a11y.back' : 'stock.retry')}
          </button>
        </div>
      )}
    </main>
  )
}

/** An interactive story, in a version of the app that has no stage for it. */
export function NotPlayableYet({ story, onClose }: { story: Story; onClose: () => void }) {
  return (
    <main class={styles.screen} lang={story.lang}>
      <BackButton onClose={onClose} />
      <div class={styles.words}>
        <div class={styles.picture}>
          <Cover id={story.cover ?? story.id} art={story.art} still eager />
        </div>
        <h1 class={controls.title}>{story.title}</h1>
        <p>{soonText('text')}</p>
        <button type="button" class={controls.main} onClick={onClose}>
          {translate('a11y.back')}
        </button>
      </div>
    </main>
  )
}

const BackButton = ({ onClose }: { onClose: () => void }) => (
  <button type="button" class={styles.back} onClick={onClose} aria-label={translate('a11y.back')}>
    <BackIcon />
  </button>
)
