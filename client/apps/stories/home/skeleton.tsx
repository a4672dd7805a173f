/** What stands in for Home while the library of the day is on its way. */

import type { ComponentChildren } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { AgainIcon } from '../../../kit/icons'
import { LongWait } from '../../../kit/LongWait'
import { placeholderLook } from '../art/placeholder'
import tiles from '../browse/tiles.module.css'
import hero from './HeroBlock.module.css'
import shelves from './shelves.module.css'
import styles from './skeleton.module.css'

const LONGEST_WAIT_MS = 1_200

/** In per cent of the sky's width and height. */
const STARS = [
  [14, 20],
  [30, 42],
  [72, 18],
  [86, 48],
  [48, 12],
  [62, 60],
  [22, 66],
  [90, 26],
] as const

const sky = () => placeholderLook('ghost-sky', true).backgroundImage

/** The night sky that stands in the place of today's story until it comes. */
export const GhostSky = () => (
  <Sky>
    <span class={styles.dots} aria-hidden="true">
      <b />
      <b />
      <b />
    </span>
    <LongWait class={styles.wait} />
  </Sky>
)

/** The same sky, when the story did not come. */
export const RetrySky = ({ onRetry }: { onRetry: () => void }) => (
  <Sky>
    <button type="button" class={styles.retry} onClick={onRetry}>
      <AgainIcon />
      {translate('err.network')}
    </button>
  </Sky>
)

const Sky = ({ children }: { children: ComponentChildren }) => (
  <>
    <h2 class={classes(controls.label, hero.today)}>{translate('st.today')}</h2>
    <div class={classes(hero.hero, styles.sky)} style={{ backgroundImage: sky() }} data-leading>
      {STARS.map(([x, y], index) => (
        <i key={x} style={{ left: `${x}%`, top: `${y}%`, animationDelay: `${index * 0.27}s` }} />
      ))}
      {children}
    </div>
  </>
)

/** Where the way to a story of one's own will stand. */
export const GhostWishes = () => <i class={styles.wishes} aria-hidden="true" />

export const GhostShelves = () => (
  <>
    <div class={shelves.browse} aria-hidden="true">
      <i class={styles.door} />
      <i class={styles.door} />
    </div>
    {[0, 1].map((shelf) => (
      <section key={shelf} class={classes(tiles.shelf, styles.shelf)} aria-hidden="true">
        <i class={styles.label} />
        <div class={tiles.row}>
          {[0, 1, 2, 3].map((tile) => (
            <i key={tile} class={styles.tile} />
          ))}
        </div>
      </section>
    ))}
  </>
)

/** Whether the skeleton stands, and whether the real thing has come in its place since. */
export function useSkeleton(
  hasLibrary: boolean,
  hasFailed: boolean,
  warmFirstCovers: () => Promise<unknown>,
) {
  const [wasMissing] = useState(!hasLibrary)
  const [isWaiting, setWaiting] = useState(wasMissing)
  useEffect(() => {
    if (!hasLibrary || !isWaiting) return
    const end = () => setWaiting(false)
    const timer = setTimeout(end, LONGEST_WAIT_MS)
    void warmFirstCovers().then(end)
    return () => clearTimeout(timer)
  }, [hasLibrary])
  const isShown = !hasFailed && (!hasLibrary || isWaiting)
  return { isShown, hasSettled: wasMissing && !isShown }
}
