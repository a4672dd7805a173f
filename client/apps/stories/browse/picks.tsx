/** Picture choices, three in a row: topics, worries. */

import type { ComponentChildren } from 'preact'
import { classes } from '../../../kit/classes'
import { FitText } from '../../../kit/FitText'
import { CheckIcon } from '../../../kit/icons'
import styles from './picks.module.css'

const LABEL_MIN_PX = 9

type PickGridProps = {
  /** All labels are short: one line is enough for each. */
  isLow?: boolean
  children: ComponentChildren
}

export const PickGrid = ({ isLow, children }: PickGridProps) => (
  <div class={classes(styles.picks, isLow && styles.low)}>{children}</div>
)

type PickTileProps = {
  picture?: string
  /** Which part of the picture is shown, in per cent from above. */
  heart?: number
  label: string
  isChosen: boolean
  onPress: () => void
}

export const PickTile = ({ picture, heart, label, isChosen, onPress }: PickTileProps) => (
  <button type="button" class={styles.pick} aria-pressed={isChosen} onClick={onPress}>
    <img
      style={{ objectPosition: `50% ${heart}%` }}
      src={picture}
      alt=""
      loading="lazy"
      decoding="async"
      draggable={false}
    />
    <FitText min={LABEL_MIN_PX} class={styles.label}>
      {label}
    </FitText>
    {isChosen && (
      <span class={styles.tick}>
        <CheckIcon />
      </span>
    )}
  </button>
)
