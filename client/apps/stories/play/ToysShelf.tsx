/*
 * Shows the given stories as a row of tiles and hands the id of a pressed one to onPlay. Online
 * the whole list is sorted for the child's age; offline it is first narrowed to the ids that
 * useCachedStories has looked up. When nothing is left, no heading is drawn either.
 */
import { useEffect, useState } from 'preact/hooks'
import type { LibraryStory } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useOnline } from '../../../kit/online'
import { Tile } from '../browse/Tile'
import tiles from '../browse/tiles.module.css'
import { gameAgeBand } from '../content/playTables'
import { fullyCachedStoryIds } from '../media/artCache'
import styles from './Play.module.css'

const ICON_PX = 44

export type ToysShelfProps = { items: LibraryStory[]; years: number; onPlay: (storyId: string) => void }

/** Stories to play with, those for this age first; without a network, those that are whole on the device. */
export function ToysShelf({ items, years, onPlay }: ToysShelfProps) {
  const isOnline = useOnline()
  const cached = useCachedStories(isOnline)
  const toys = sortToys(isOnline ? items : items.filter(({ id }) => cached.has(id)), years)
  if (toys.length === 0) return null
  return (
    <section class={tiles.shelf}>
      <h2 class={controls.label}>{translate('st.toys.shelf')}</h2>
      <div class={classes(tiles.row, styles.toys)}>
        {toys.map((toy) => (
          <Tile key={toy.id} story={toy} size={ICON_PX} onPress={() => onPlay(toy.id)}>
            <span class={classes(controls.badge, tiles.plain, styles.age)}>
              {translate('st.tile.age', { n: gameAgeBand(toy.age) })}
            </span>
          </Tile>
        ))}
      </div>
    </section>
  )
}

/** The toys made for this age first, then the youngest first. */
function sortToys(items: LibraryStory[], years: number): LibraryStory[] {
  const band = gameAgeBand(years)
  // Compares bands, not years, and gives 0 or 1 so that the sort can subtract.
  const isOtherAge = (item: LibraryStory) => Number(gameAgeBand(item.age) !== band)
  // The band outweighs the age: if only 6 lies in the child's band, ages 3, 6, 5 become 6, 3, 5.
  // The copy is needed because sort works in place and the list belongs to the caller.
  return [...items].sort((one, other) => isOtherAge(one) - isOtherAge(other) || one.age - other.age)
}

/** Looked up each time the network goes away. */
function useCachedStories(isOnline: boolean): ReadonlySet<string> {
  // Empty until the first lookup answers, so the shelf is hidden for that moment offline. In a
  // later outage the previous ids serve until the new ones arrive.
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set())
  useEffect(() => {
    if (!isOnline) void fullyCachedStoryIds().then(setIds)
  }, [isOnline])
  return ids
}
