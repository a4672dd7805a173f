/** A child swipes through the pictures, and takes a simple or a detailed page of one. */

import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import type { ColoringLevel } from '../../../../shared/stories/records'
import { isRtlDocument, translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { BackIcon, CloseIcon, ColorIcon, NextIcon } from '../../../kit/icons'
import lamplight from '../../../kit/lamplight.module.css'
import { Sheet } from '../../../kit/Sheet'
import { Spinner } from '../../../kit/Spinner'
import cover from '../art/Cover.module.css'
import { coloringKey, coloringUrl } from '../content/links'
import { PrintIcon, RotateIcon } from './icons'
import { PageSlide } from './PageSlide'
import styles from './Picker.module.css'
import { pageThumbUrl } from './pictures'
import { knownPage, readyPages } from './readiness'
import { useSlides } from './slides'
import type { ColoringSource } from './sources'

const LEVELS = ['little', 'big'] as const

type PickerProps = {
  pages: ColoringSource[]
  index: number
  onIndex: (index: number) => void
  /** The service has said what is drawn already. */
  isReadinessKnown: boolean
  isBusy: boolean
  trouble?: string
  onClose: () => void
  onRotate?: () => void
  onPaint: (level: ColoringLevel) => void
  /** Absent, nothing can leave this phone. */
  onPrint?: (level: ColoringLevel) => void
}

export function Picker(props: PickerProps) {
  const { pages, index, onClose, onRotate, onPaint, onPrint, isBusy, trouble } = props
  const page = pages[index]
  const [isPrinting, setPrinting] = useState(false)
  const closePrint = useNestedBack(isPrinting, () => setPrinting(false))
  return (
    <div class={styles.picker}>
      <header class={styles.head}>
        <button type="button" class={controls.round} aria-label={translate('a11y.close')} onClick={onClose}>
          <CloseIcon />
        </button>
        <h1 class={classes(controls.storyTitle, styles.title)} dir="auto">
          {page?.title}
        </h1>
        {onRotate && (
          <button
            type="button"
            class={controls.round}
            aria-label={translate('st.color.rotate')}
            onClick={onRotate}
          >
            <RotateIcon />
          </button>
        )}
      </header>
      <Slides {...props} />
      <div class={styles.choice}>
        {page && <Levels {...props} page={page} onChoose={onPaint} />}
        {trouble && (
          <p class={controls.error} role="alert">
            {trouble}
          </p>
        )}
        {onPrint && (
          <button
            type="button"
            class={classes(controls.quiet, styles.print)}
            disabled={isBusy || !page}
            onClick={() => setPrinting(true)}
          >
            {isBusy ? <Spinner /> : <PrintIcon />}
            {translate('st.color.print')}
          </button>
        )}
      </div>
      {isPrinting && page && (
        <Sheet title={translate('st.color.printWhat')} onClose={closePrint}>
          <Levels
            {...props}
            page={page}
            onChoose={(level) => {
              closePrint()
              onPrint?.(level)
            }}
          />
        </Sheet>
      )}
    </div>
  )
}

function Slides({ pages, index, onIndex }: PickerProps) {
  const row = useRef<HTMLDivElement>(null)
  const slides = useSlides(pages, index)

  const scrollTo = (place: number, behavior: ScrollBehavior) => {
    const width = row.current?.clientWidth ?? 0
    // The offset counts backwards where the page is read from the right.
    row.current?.scrollTo({ left: (isRtlDocument() ? -1 : 1) * place * width, behavior })
  }
  useLayoutEffect(() => scrollTo(index, 'instant'), [pages])

  const last = pages.length - 1
  return (
    <div class={styles.slides}>
      <div
        ref={row}
        class={styles.row}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys go through the pictures
        tabIndex={0}
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) => {
          if (clientWidth > 0) onIndex(Math.min(last, Math.round(Math.abs(scrollLeft) / clientWidth)))
        }}
      >
        {pages.map((page, place) => {
          const key = slides.keys[place] ?? ''
          return (
            <PageSlide
              key={key}
              page={page}
              index={place}
              slideKey={key}
              active={slides.isActive(place)}
              onSettle={() => slides.settle(key)}
            />
          )
        })}
      </div>
      {pages.length > 1 && (
        <>
          <button
            type="button"
            class={classes(controls.round, styles.previous)}
            aria-label={translate('a11y.back')}
            disabled={index === 0}
            onClick={() => scrollTo(index - 1, 'smooth')}
          >
            <BackIcon />
          </button>
          <button
            type="button"
            class={classes(controls.round, styles.next)}
            aria-label={translate('a11y.next')}
            disabled={index === last}
            onClick={() => scrollTo(index + 1, 'smooth')}
          >
            <NextIcon />
          </button>
          <div class={styles.dots}>
            {pages.map((_, place) => (
              <button
                key={slides.keys[place]}
                type="button"
                aria-label={translate('st.color.page', { n: place + 1 })}
                aria-current={place === index || undefined}
                onClick={() => scrollTo(place, 'smooth')}
              />
            ))}
          </div>
        </>
      )}
    </div>
  )
}

type LevelsProps = Pick<PickerProps, 'isReadinessKnown'> & {
  page: ColoringSource
  onChoose: (level: ColoringLevel) => void
}

const Levels = ({ page, isReadinessKnown, onChoose }: LevelsProps) => (
  <div class={styles.levels}>
    {LEVELS.map((level) => (
      <button key={level} type="button" class={styles.level} onClick={() => onChoose(level)}>
        <LevelPicture page={page} level={level} isReadinessKnown={isReadinessKnown} />
        {translate(level === 'little' ? 'st.color.levelLittle' : 'st.color.levelBig')}
      </button>
    ))}
  </div>
)

type LevelPictureProps = { page: ColoringSource; level: ColoringLevel; isReadinessKnown: boolean }

/** Pages whose small picture failed to load. */
const broken = new Set<string>()

/** The page as it was drawn; else the picture it would be drawn from. */
function LevelPicture({ page, level, isReadinessKnown }: LevelPictureProps) {
  const [, noteBroken] = useState(0)
  const ready = knownPage(page.src, level, 'portrait')
  if (ready && !broken.has(ready)) {
    return (
      <span class={classes(styles.sheet, lamplight.paper)}>
        <img
          key={ready}
          src={coloringUrl(ready)}
          alt=""
          draggable={false}
          onError={() => {
            broken.add(ready)
            noteBroken(broken.size)
          }}
        />
      </span>
    )
  }
  if (!isReadinessKnown && !readyPages.has(coloringKey(page.src))) {
    return (
      <span class={classes(styles.sheet, lamplight.paper)}>
        <span class={cover.shimmer} />
      </span>
    )
  }
  const thumb = pageThumbUrl(page)
  return (
    <span class={classes(styles.sheet, lamplight.paper)}>
      {thumb && <img class={styles.grey} src={thumb} alt="" draggable={false} />}
      <ColorIcon class={styles.pencil} />
    </span>
  )
}
