/** What a cover tells of the world that its story belongs to. */

import { useEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { onArrival } from '../art/arrival'
import { isArtLoaded, MOST_FACES } from '../art/loaded'
import { Picture } from '../art/Picture'
import { usePicture } from '../art/usePicture'
import { artPath, artUrl } from '../media/addresses'
import styles from './worldFaces.module.css'

type Side = 'start' | 'end'

/** The faces stand at the start of a cover's foot; a badge that stood there makes room for them. */
export const badgeSide = (side: Side, hasFaces: boolean): Side => (hasFaces ? 'end' : side)

/** The faces of a world over the foot of a cover; nothing until one of them is there. */
export function WorldFaces({ faces }: { faces: readonly string[] }) {
  const strip = useRef<HTMLSpanElement>(null)
  const first = faces.slice(0, MOST_FACES)
  const [isReady, setReady] = useState(() => first.some((face) => isArtLoaded(artUrl(face))))
  const [hasArrived, setArrived] = useState(isReady)
  useEffect(() => {
    if (hasArrived || !strip.current) return
    return onArrival(strip.current, () => setArrived(true))
  }, [hasArrived])
  return (
    <span ref={strip} class={classes(styles.strip, !isReady && styles.waiting)}>
      {hasArrived && <FaceRow faces={first} onReady={() => setReady(true)} />}
    </span>
  )
}

/** The first faces of a world, each over the edge of the one before. */
export function FaceRow({ faces, onReady }: { faces: readonly string[]; onReady?: () => void }) {
  return (
    <span class={styles.row} aria-hidden="true">
      {faces.slice(0, MOST_FACES).map((face) => (
        <WorldFace key={face} face={face} onReady={onReady} />
      ))}
    </span>
  )
}

function WorldFace({ face, onReady }: { face: string; onReady?: () => void }) {
  const picture = usePicture({
    resetKey: face,
    version: face,
    urlFor: (triedBases) => artUrl(face, 'still', false, triedBases),
    isActive: true,
    path: artPath(face),
    label: 'портрет',
    isBrokenAfterRetries: false,
  })
  useEffect(() => {
    if (picture.shown) onReady?.()
  }, [picture.shown])
  return <Picture picture={picture} class={classes(styles.face, !picture.shown && styles.waiting)} />
}

/** The world has something that this family hasn't seen. */
export const FreshWorldBadge = () => (
  <span class={classes(controls.badge, controls.mint, styles.fresh)}>{translate('st.realm.fresh')}</span>
)
