import type { ComponentChildren } from 'preact'
import type { Pictures } from '../../../../../shared/stories/records'
import { classes } from '../../../../kit/classes'
import { Cover } from '../../art/Cover'
import { shouldUseHd } from '../../media/hd'
import { isTextView, useViewMode } from '../../media/viewMode'
import book from './BookView.module.css'
import styles from './ComingBook.module.css'
import { BackButton, HeaderLine } from './Header'
import type { KidLock } from './kidLock'
import art from './SceneArt.module.css'

export type KnownCover = Pictures & { id: string; mine?: boolean }

type ComingBookProps = {
  /** As far as it is known already. */
  cover?: KnownCover
  /** The book will open on a page instead of on its cover. */
  isStarted: boolean
  /** The night light is on, in a dark room. */
  isNight?: boolean
  kid: KidLock
  onClose: () => void
  children: ComponentChildren
}

/** A book whose words are still on their way: its picture already stands where it will stay. */
export function ComingBook(props: ComingBookProps) {
  const { cover, isStarted, isNight = false, kid, onClose, children } = props
  const isTextOnly = isTextView(useViewMode())
  const picture = isNight || (isStarted && isTextOnly) ? undefined : cover
  const isCover = picture && !isStarted
  return (
    <div
      class={classes(book.book, isNight && styles.night)}
      data-phase={isCover ? 'cover' : 'pages'}
      data-look={picture ? 'pictures' : 'text'}
      data-theme={isNight ? 'dark' : undefined}
    >
      {picture && (
        <div class={book.art}>
          <div class={art.square}>
            <Cover
              class={art.cover}
              id={picture.cover ?? picture.id}
              art={picture.art}
              imgHd={picture.imgHd && shouldUseHd()}
              night={picture.mine}
              still
              eager
            />
          </div>
        </div>
      )}
      <HeaderLine kid={kid} start={<BackButton onClose={onClose} />} />
      {isCover ? (
        <div class={book.cover}>
          <main class={styles.coming}>{children}</main>
        </div>
      ) : (
        <main class={classes(book.text, styles.coming)}>{children}</main>
      )}
    </div>
  )
}
