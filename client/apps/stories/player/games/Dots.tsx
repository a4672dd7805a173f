import styles from './Dots.module.css'
import { boxCentre, type FullBox, pointStyle } from './geometry'

/** So high above the box, in per cent of the stage. */
const ABOVE = 4

export type Dot = { isLit: boolean; isWanted?: boolean; size?: 'big' | 'small' }

/** What was played and what is still to come, above the instrument. */
export const Dots = ({ box, dots }: { box: FullBox; dots: readonly Dot[] }) => (
  <span
    class={styles.dots}
    style={pointStyle({ x: boxCentre(box).x, y: box[1] * 100 - ABOVE })}
    aria-hidden="true"
  >
    {dots.map(({ isLit, isWanted, size }, index) => (
      <i
        // Dots keep their places.
        key={`${index}`}
        data-lit={isLit || undefined}
        data-wanted={isWanted || undefined}
        data-size={size}
      />
    ))}
  </span>
)
