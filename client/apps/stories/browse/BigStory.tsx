/** A story as large as it gets: what a screen puts forward. */

import type { ComponentChildren } from 'preact'
import type { Pictures } from '../../../../shared/stories/records'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { PlayIcon, WandIcon } from '../../../kit/icons'
import { Cover } from '../art/Cover'
import { opensBook } from '../art/pressedCard'
import { useLargePictures } from '../media/hd'
import styles from './BigStory.module.css'
import { Facts } from './Facts'

const ICON_PX = 64

type BigStoryProps = {
  id: string
  pictures: Pictures
  /** A family's own story. */
  mine?: boolean
  title: string
  /** Of the title, where it isn't the page's. */
  lang?: string
  line: string
  /** How much of it was read, in per cent. */
  percent?: number
  /** It is yet to be made up. */
  isWish?: boolean
  /** The place is so wide that the picture of that shape fits it better. */
  isWide?: boolean
  /** The card is taller than its picture, and its words stand below. */
  hasFoot?: boolean
  /** On a phone that lies on its side, its picture fills the start of the screen. */
  isLeading?: boolean
  class?: string
  onPress: () => void
  children?: ComponentChildren
}

export function BigStory(props: BigStoryProps) {
  const { id, pictures, mine, title, lang, line, percent } = props
  const mayBeLarge = useLargePictures()
  return (
    <button
      type="button"
      class={classes(controls.cut, styles.story, props.class)}
      data-foot={props.hasFoot || undefined}
      data-leading={props.isLeading || undefined}
      onClick={opensBook(props.onPress)}
    >
      <Cover
        id={pictures.cover ?? id}
        art={pictures.art}
        anim={pictures.anim}
        imgHd={pictures.imgHd && mayBeLarge}
        warmHd={pictures.imgHd}
        imgWide={pictures.imgWide && mayBeLarge}
        animWide={pictures.animWide}
        night={mine}
        size={ICON_PX}
        wide={props.isWide}
        eager
      />
      {props.children}
      <span class={styles.foot}>
        <span class={styles.words}>
          <span class={classes(controls.storyTitle, styles.title)} lang={lang} dir="auto">
            {title}
          </span>
          <Facts text={line} />
          {percent !== undefined && (
            <span class={classes(controls.bar, styles.bar)}>
              <i style={{ width: `${percent}%` }} />
            </span>
          )}
        </span>
        <span class={classes(controls.disc, styles.go)}>{props.isWish ? <WandIcon /> : <PlayIcon />}</span>
      </span>
    </button>
  )
}
