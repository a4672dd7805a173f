import type { ComponentChildren } from 'preact'
import { useState } from 'preact/hooks'
import tall from '/assets/stories/welcome.webp'
import wide from '/assets/stories/welcome-wide.webp'
import { classes } from '../../../kit/classes'
import styles from './Boat.module.css'

/** Windows with room for a picture beside the words. The styles hold the same measures. */
export const ASIDE = '(orientation: landscape) and (min-width: 35rem)'
const LOW = `${ASIDE} and (max-height: 34rem)`
const UPRIGHT_TABLET = '(orientation: portrait) and (min-width: 43.75rem)'

type BoatProps = {
  /** Where an upright window has room for it: all over the cover, or in a band above a question. */
  place?: 'cover' | 'above'
  children: ComponentChildren
}

/** The boat in which stories are read. It greets the family, and where there is room it stays beside every question. */
export function Boat({ place, children }: BoatProps) {
  const [hasPicture, setPicture] = useState(false)
  const isCover = place === 'cover'
  return (
    <div class={classes(styles.run, place && styles[place])}>
      <picture class={styles.boat}>
        <source media={isCover ? LOW : `${LOW}, ${UPRIGHT_TABLET}`} srcset={wide} />
        <img
          class={classes(!hasPicture && styles.coming)}
          src={tall}
          alt=""
          loading={isCover ? 'eager' : 'lazy'}
          onLoad={() => {
            setPicture(true)
            // The first question shows it at once.
            if (isCover && matchMedia(UPRIGHT_TABLET).matches) new Image().src = wide
          }}
        />
      </picture>
      {children}
    </div>
  )
}
