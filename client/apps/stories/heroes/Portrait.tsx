import type { ComponentChildren } from 'preact'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Face } from '../../../kit/Face'
import { ColorIcon } from '../../../kit/icons'
import { PhotoIcon } from '../../../kit/moreIcons'
import styles from './Portrait.module.css'
import type { Hero } from './useHero'

/** The portrait, and the ways to a new one. The children stand beside it. */
export function Portrait({ hero, children }: { hero: Hero; children?: ComponentChildren }) {
  const { kind, saved, fields, isBusy, isDrawing, isDescribed } = hero
  const hasPortrait = saved?.portrait !== undefined
  const isHero = kind === 'hero'
  return (
    <>
      <div class={styles.portrait}>
        {saved && (hasPortrait || (isDrawing && isHero)) ? (
          <span class={classes(styles.face, isDrawing && styles.drawing)}>
            <Face c={{ ...saved, role: fields.role, sample: false }} size="xl" />
          </span>
        ) : (
          <span class={classes(styles.empty, isDrawing && styles.drawing)}>
            <ColorIcon />
          </span>
        )}
        <div class={styles.beside}>
          {children}
          {isDrawing ? (
            <p class={styles.status} role="status">
              {translate('st.card.drawing')}
            </p>
          ) : (
            <div class={styles.ways}>
              {saved && (hasPortrait || isDescribed) && (
                <button
                  type="button"
                  class={controls.chip}
                  disabled={isBusy || !isDescribed}
                  onClick={hero.redraw}
                >
                  <ColorIcon />
                  {translate(hasPortrait ? 'st.card.redraw' : 'st.card.draw')}
                </button>
              )}
              {isHero && (
                <label class={classes(controls.chip, styles.photo)}>
                  <PhotoIcon />
                  {translate('st.card.fromPhoto')}
                  <input
                    type="file"
                    accept="image/*"
                    class={controls.unseen}
                    disabled={isBusy}
                    onChange={({ currentTarget }) => {
                      const [photo] = currentTarget.files ?? []
                      currentTarget.value = ''
                      if (photo) void hero.drawFrom(photo)
                    }}
                  />
                </label>
              )}
            </div>
          )}
        </div>
      </div>
      {!hasPortrait && !isDrawing && (
        <p class={classes(controls.note, styles.hint)}>
          {translate(isHero ? 'st.card.portraitHint' : 'st.card.placeHint')}
        </p>
      )}
    </>
  )
}
