/*
 * Lets the user pick the look of a story from a grid of pictures, with filter chips if there are
 * many. The styles, the chosen key and the chosen category all come from the order state, so the
 * page itself remembers nothing. The list is narrowed on each render, and a click is handed back
 * to the order.
 */
import type { StoryStyle } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon } from '../../../kit/icons'
import { BackHeader } from './BackHeader'
import styles from './StylePage.module.css'
import { onStyleImageError, styleImage, styleName } from './styleList'
import type { OrderState } from './useOrder'

/** Among fewer styles nobody needs categories to find one. */
const MOST_WITHOUT_CATEGORIES = 24

/**
 * Stands beside the categories that the styles bring along, so none of those may have this name.
 */
const ALL = 'all'
const CATEGORY_TEXTS = {
  [ALL]: 'st.hist.all',
  book: 'st.order.styleCat.book',
  toon: 'st.order.styleCat.toon',
  craft: 'st.order.styleCat.craft',
  night: 'st.order.styleCat.night',
} as const
/**
 * Must have a text for every badge a style can carry, as the lookup has no fallback.
 */
const BADGE_TEXTS = { new: 'st.order.styleNew', seasonal: 'st.order.styleSeason' } as const

/** How the story is drawn: every style shows itself. */
export function StylePage({ order, onBack }: { order: OrderState; onBack: () => void }) {
  // The category is kept in the order and not here, because this page is unmounted on the way
  // back; so the filter is still set on the next visit.
  const { form, category = ALL, setCategory } = order
  const all = order.styles.styles
  // In the order of first appearance, each once; styles without a category add nothing. Book,
  // toon, none, book gives book and toon.
  const categories = [...new Set(all.flatMap((style) => style.category ?? []))]
  // 24 styles are shown without chips, 25 with them, provided there are at least two categories to
  // tell apart.
  const hasCategories = all.length > MOST_WITHOUT_CATEGORIES && categories.length > 1
  // Without chips the stored category is ignored; otherwise it could hide styles with no way to
  // bring them back. A style without a category is found under `ALL` only.
  const shown = all.filter((style) => !hasCategories || category === ALL || style.category === category)
  // The inputs listen for clicks and not for changes, so pressing the style that is already chosen
  // reaches `chooseStyle` as well.
  return (
    <>
      <BackHeader title={translate('st.order.style')} onBack={onBack} />
      {hasCategories && (
        <div class={classes(controls.chips, styles.categories)}>
          {[ALL, ...categories].map((name) => (
            <button
              key={name}
              type="button"
              class={controls.chip}
              aria-pressed={name === category}
              onClick={() => setCategory(name)}
            >
              {categoryName(name)}
            </button>
          ))}
        </div>
      )}
      <div class={styles.styles} role="radiogroup" aria-label={translate('st.order.style')}>
        {shown.map((style) => (
          <label key={style.key} class={styles.style}>
            <input
              type="radio"
              name="story-style"
              class={controls.unseen}
              checked={style.key === form.style}
              onClick={() => order.chooseStyle(style.key)}
            />
            <span class={styles.picture}>
              <StyleImage entry={style} />
              {style.badge && (
                <span class={classes(controls.badge, controls.mint, styles.badge)}>
                  {translate(BADGE_TEXTS[style.badge])}
                </span>
              )}
              <CheckIcon class={styles.tick} />
            </span>
            <span class={styles.name}>{styleName(style)}</span>
          </label>
        ))}
      </div>
    </>
  )
}

/** A category that this version doesn't know is shown as the service names it. */
const categoryName = (category: string): string => {
  // Searching the entries takes any string without a cast, and finds only the keys written above,
  // not names that every object inherits.
  const key = Object.entries(CATEGORY_TEXTS).find(([known]) => known === category)?.[1]
  return key ? translate(key) : category
}

/**
 * The empty `alt` fits because the style's name stands next to the picture wherever it is used
 * here. `data-there` is set on the element itself once the image has loaded, without another
 * render.
 */
export const StyleImage = ({ entry }: { entry: StoryStyle }) => (
  <img
    src={styleImage(entry)}
    alt=""
    loading="lazy"
    decoding="async"
    draggable={false}
    onLoad={({ currentTarget }) => currentTarget.setAttribute('data-there', '')}
    onError={({ currentTarget }) => onStyleImageError(currentTarget, entry.key)}
  />
)
