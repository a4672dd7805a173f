import { useEffect, useState } from 'preact/hooks'
import type { LibraryStory } from '../../../../shared/stories/records'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Cover } from '../art/Cover'
import { fullyCachedStoryIds } from '../content/artCache'
import { gameAgeBand } from '../content/playTables'
import { useOnline } from '../home/online'
import tiles from '../home/tiles.module.css'
import { sortToys } from '../shell/overlays'
import styles from './Play.module.css'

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
          <button key={toy.id} type="button" class={tiles.tile} onClick={() => onPlay(toy.id)}>
            <span class={classes(controls.cut, tiles.cut)}>
              <Cover id={toy.cover ?? toy.id} art={toy.art} anim={toy.anim} warmHd={toy.imgHd} size={44}>
                <span class={classes(controls.badge, tiles.plain, styles.age)}>
                  {translatePlural('vac.age.years', gameAgeBand(toy.age))}
                </span>
              </Cover>
            </span>
            <span class={tiles.title}>{toy.title}</span>
          </button>
        ))}
      </div>
    </section>
  )
}

/** Looked up each time the network goes away. */
function useCachedStories(isOnline: boolean): ReadonlySet<string> {
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set())
  useEffect(() => {
    if (isOnline) return
    let isOver = false
    void fullyCachedStoryIds().then((found) => {
      if (!isOver) setIds(found)
    })
    return () => {
      isOver = true
    }
  }, [isOnline])
  return ids
}
