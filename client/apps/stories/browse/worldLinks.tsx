/** How a world shows itself under a story. */

import type { WorldRef } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { NextIcon } from '../../../kit/icons'
import { FaceRow } from './worldFaces'
import styles from './worldLinks.module.css'

export type WorldProps = { w: WorldRef; onOpen: (worldId: string) => void }

/** The way from a story to the world it happens in. */
export function WorldOpenRow({ w, onOpen }: WorldProps) {
  return (
    <button
      type="button"
      class={classes(controls.chip, controls.onPage, styles.open)}
      onClick={() => onOpen(w.id)}
    >
      {w.faces.length > 0 && <FaceRow faces={w.faces} />}
      <span class={styles.name}>{translate('st.realm.open', { title: w.title })}</span>
      <NextIcon />
    </button>
  )
}
