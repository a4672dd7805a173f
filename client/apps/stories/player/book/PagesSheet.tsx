import { translate } from '../../../../core/text/catalogue'
import { Sheet } from '../../../../kit/Sheet'
import { isTextView, useViewMode } from '../../media/viewMode'
import styles from './BookSheets.module.css'
import type { BookPage } from './layout'
import type { BookSheetsProps } from './openSheet'
import { PageScrubber } from './PageScrubber'
import { stillUrl } from './SceneArt'

type SceneGroup = { scene: number; start: number; end: number }

/** Runs of pages that share a scene. */
function sceneGroups(pages: readonly BookPage[]): SceneGroup[] {
  const groups: SceneGroup[] = []
  pages.forEach(({ scene }, page) => {
    if (scene < 0) return
    const last = groups.at(-1)
    if (last?.scene === scene) last.end = page
    else groups.push({ scene, start: page, end: page })
  })
  return groups
}

/** A map of the book, by its scenes. */
export function PagesSheet({ inputs, place, scrubber, onClose }: BookSheetsProps) {
  const { s } = inputs
  const { pages, page } = place
  const isTextOnly = isTextView(useViewMode())
  const groups = sceneGroups(pages)
  return (
    <Sheet title={translate('st.book.pages')} wide onClose={onClose}>
      {groups.length > 1 && (
        <div class={styles.scenes}>
          {groups.map(({ scene, start, end }) => {
            const picture = isTextOnly ? undefined : stillUrl(s.scenes?.[scene]?.art ?? s.art, inputs)
            return (
              <button
                key={start}
                type="button"
                class={styles.scene}
                aria-current={start <= page && page <= end ? 'true' : undefined}
                onClick={() => {
                  place.goTo(start)
                  onClose()
                }}
              >
                {picture && <img src={picture} alt="" loading="lazy" decoding="async" />}
                <span>
                  <b>{start === end ? start + 1 : `${start + 1}–${end + 1}`}</b>
                  <span class={styles.opening}>{s.segments[pages[start]?.from ?? 0]?.text}</span>
                </span>
              </button>
            )
          })}
        </div>
      )}
      <div class={styles.slider} data-noswipe>
        1
        <PageScrubber {...scrubber} showDot />
        {pages.length}
      </div>
    </Sheet>
  )
}
