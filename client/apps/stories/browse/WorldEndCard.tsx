/*
 * Offers two ways on from a finished story: into its world, or waiting for that world's next
 * story. The first button hands the world's id to `onOpen`, while the second runs the toggle that
 * `useWish` builds around `onWait`. Pressed state, icon and label of that second button all follow
 * the one `isWaiting` value, so they change together.
 */
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { WorldIcon } from '../../../kit/icons'
import { LengthIcon, PlusIcon } from '../../../kit/moreIcons'
import styles from './WorldEndCard.module.css'
import { useWish } from './wish'
import { FaceRow } from './worldFaces'
import type { WorldProps } from './worldLinks'

type EndCardProps = WorldProps & {
  /** It lies over a picture. */
  glass?: boolean
  /** Turns the waiting for the world's next story on or off. */
  onWait: (isWaiting: boolean) => Promise<unknown>
}

/** What a world offers when one of its stories is over. */
export function WorldEndCard({ w, glass, onOpen, onWait }: EndCardProps) {
  // The comparison turns a missing flag into a plain false, so a world without one starts out as
  // not waited for.
  const [isWaiting, toggle] = useWish(w.waiting === true, onWait)
  return (
    <section class={classes(styles.end, glass && styles.glass)}>
      <div class={styles.world}>
        {w.faces.length > 0 && <FaceRow faces={w.faces} />}
        <p>
          <b class={styles.name}>{translate('st.realm.open', { title: w.title })}</b>
          <small>{translate('st.realm.endSub')}</small>
        </p>
      </div>
      <div class={controls.two}>
        <button type="button" class={styles.choice} onClick={() => onOpen(w.id)}>
          <WorldIcon />
          {translate('st.realm.openWorld')}
        </button>
        <button type="button" class={styles.choice} aria-pressed={isWaiting} onClick={toggle}>
          {isWaiting ? <LengthIcon lit /> : <PlusIcon />}
          {translate(isWaiting ? 'st.realm.waitingShort' : 'st.realm.waitShort')}
        </button>
      </div>
    </section>
  )
}
