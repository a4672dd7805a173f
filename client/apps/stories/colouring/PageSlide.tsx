import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import cover from '../art/Cover.module.css'
import { Picture } from '../art/Picture'
import { PlaceholderIcon, placeholderLook } from '../art/placeholder'
import { useImageLoader } from '../art/useImageLoader'
import styles from './Picker.module.css'
import { coverPathOf, pageThumbUrl } from './pictures'
import type { ColoringSource } from './sources'

type PageSlideProps = {
  page: ColoringSource
  index: number
  slideKey: string
  /** It may load. */
  active: boolean
  onSettle: () => void
}

/** One picture that can be coloured. */
export function PageSlide({ page, index, slideKey, active, onSettle }: PageSlideProps) {
  const { thumb, hero, title } = page
  const picture = useImageLoader({
    resetKey: `${slideKey}:${thumb}`,
    resolve: (tried) => pageThumbUrl(page, tried),
    active,
    coverPath: coverPathOf(page),
    onSettle,
  })
  const look = placeholderLook(slideKey, false, true)
  return (
    <div class={styles.slide}>
      <div
        class={classes(controls.cut, styles.picture)}
        style={{ backgroundImage: look.backgroundImage, color: look.thread }}
        role="img"
        aria-label={hero ? title : translate('st.color.page', { n: index + 1 })}
      >
        {!picture.src && <PlaceholderIcon Icon={look.Icon} />}
        {picture.loading && <span class={cover.shimmer} />}
        {picture.src && picture.shouldLoad && (
          <Picture picture={picture} class={classes(cover.picture, !picture.shown && cover.waiting)} />
        )}
      </div>
      {picture.broken && thumb && (
        <button type="button" class={classes(controls.chip, styles.retry)} onClick={picture.retry}>
          {translate('st.color.retry')}
        </button>
      )}
    </div>
  )
}
