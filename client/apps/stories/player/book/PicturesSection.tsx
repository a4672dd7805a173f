import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { Segmented } from '../../../../kit/Segmented'
import { setViewMode, useViewMode, type ViewMode } from '../../media/viewMode'
import styles from './BookSheets.module.css'
import { SheetSection } from './SheetSection'

const VIEW_HINTS = {
  full: 'st.book.viewHintFull',
  still: 'st.book.viewHintStill',
  text: 'st.book.viewHintText',
} as const

/** How stories are illustrated: the same choice in an open book and in the settings. */
export function PicturesSection() {
  const mode = useViewMode()
  const label = translate('st.book.view')
  return (
    <SheetSection label={label}>
      <Segmented<ViewMode>
        value={mode}
        items={[
          ['full', translate('st.book.viewFull')],
          ['still', translate('st.book.viewStill')],
          ['text', translate('st.book.viewText')],
        ]}
        label={label}
        onChange={setViewMode}
      />
      <p class={classes(controls.note, styles.hint)}>{translate(VIEW_HINTS[mode])}</p>
    </SheetSection>
  )
}
