/** What the player shows while it has no story to read. */

import type { Story } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { BackIcon } from '../../../kit/icons'
import { LongWait } from '../../../kit/LongWait'
import { Cover } from '../art/Cover'
import { ComingBook, type KnownCover } from './book/ComingBook'
import type { KidLock } from './book/kidLock'
import styles from './Opening.module.css'

type OpeningProps = {
  /** As far as it is known already. */
  cover?: KnownCover
  /** The book will open on a page instead of on its cover. */
  isStarted: boolean
  kid: KidLock
  /** What went wrong; none while the story is on its way. */
  note?: string
  isMissing: boolean
  /** The night light is on, in a dark room. */
  isNight?: boolean
  onRetry: () => void
  onClose: () => void
}

export function Opening(props: OpeningProps) {
  const { cover, isStarted, kid, note, isMissing, isNight, onRetry, onClose } = props
  return (
    <ComingBook cover={cover} isStarted={isStarted} isNight={isNight} kid={kid} onClose={onClose}>
      {note === undefined ? (
        <div class={styles.words}>
          <p class={styles.moon} role="status" aria-label={translate('st.player.loading')} />
          <LongWait class={styles.wait} />
        </div>
      ) : (
        <>
          <div class={styles.words}>
            <span class={styles.moon} />
            <p role="alert">{note}</p>
          </div>
          {!isMissing && <MainButton label="stock.retry" onClick={onRetry} />}
          {isMissing && !kid.isOn && <MainButton label="a11y.back" onClick={onClose} />}
        </>
      )}
    </ComingBook>
  )
}

/** An interactive story, in a version of the app that has no stage for it. */
export function NotPlayableYet({ story, onClose }: { story: Story; onClose: () => void }) {
  return (
    <main class={styles.screen}>
      <BackButton onClose={onClose} />
      <div class={classes(styles.words, styles.withPicture)}>
        <div class={classes(controls.cut, styles.picture)}>
          <Cover id={story.cover ?? story.id} art={story.art} still eager />
        </div>
        <h1 lang={story.lang}>{story.title}</h1>
        <p class={controls.note}>{translate('st.soon.text')}</p>
      </div>
      <MainButton label="a11y.back" onClick={onClose} />
    </main>
  )
}

const MainButton = ({ label, onClick }: { label: 'a11y.back' | 'stock.retry'; onClick: () => void }) => (
  <button type="button" class={classes(controls.main, styles.go)} onClick={onClick}>
    {translate(label)}
  </button>
)

const BackButton = ({ onClose }: { onClose: () => void }) => (
  <button
    type="button"
    class={classes(controls.round, styles.back)}
    onClick={onClose}
    aria-label={translate('a11y.back')}
  >
    <BackIcon />
  </button>
)
