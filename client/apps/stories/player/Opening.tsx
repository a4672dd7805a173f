/** What the player shows while it has no story to read. */

import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { LongWait } from '../../../kit/LongWait'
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
  const { cover, isStarted, isNight, kid, onClose } = props
  return (
    <ComingBook cover={cover} isStarted={isStarted} isNight={isNight} kid={kid} onClose={onClose}>
      <State {...props} />
    </ComingBook>
  )
}

function State({ note, isMissing, kid, onRetry, onClose }: OpeningProps) {
  if (note === undefined) {
    return (
      <div class={styles.words}>
        <p class={styles.moon} role="status" aria-label={translate('st.player.loading')} />
        <LongWait class={styles.wait} />
      </div>
    )
  }
  return (
    <>
      <div class={styles.words}>
        <span class={styles.moon} />
        <p role="alert">{note}</p>
      </div>
      {!isMissing && <MainButton label="stock.retry" onClick={onRetry} />}
      {isMissing && !kid.isOn && <MainButton label="a11y.back" onClick={onClose} />}
    </>
  )
}

const MainButton = ({ label, onClick }: { label: 'a11y.back' | 'stock.retry'; onClick: () => void }) => (
  <button type="button" class={classes(controls.main, styles.go)} onClick={onClick}>
    {translate(label)}
  </button>
)
