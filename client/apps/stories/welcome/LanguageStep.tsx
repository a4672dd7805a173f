/*
 * Lists the suggested languages as buttons that switch on and off. The choice itself lives in
 * useLanguageChoice, which the caller holds, so it outlasts this step when the family goes on and
 * comes back. Only whether the list is shown in full is kept here, and that begins anew with each
 * mount.
 */
import { useState } from 'preact/hooks'
import { LANGUAGE_NAMES } from '../../../../shared/i18n/languages'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon } from '../../../kit/icons'
import styles from './LanguageStep.module.css'
import type { useLanguageChoice } from './languages'

const FIRST_ROWS = 4

/** In which languages the stories are to be. */
export function LanguageStep({ choice }: { choice: ReturnType<typeof useLanguageChoice> }) {
  const [hasAll, setAll] = useState(false)
  const { suggested, chosen, counts, toggle } = choice
  // Four suggestions are shown whole. Of six, the first four show, and the button for the rest
  // goes away once it is pressed.
  const isCut = !hasAll && suggested.length > FIRST_ROWS
  return (
    <div class={styles.languages}>
      {(isCut ? suggested.slice(0, FIRST_ROWS) : suggested).map((lang) => {
        const stories = counts[lang] ?? 0
        // The order of chosen matters as well: its first entry carries the badge, but only while
        // at least two are chosen.
        const isChosen = chosen.includes(lang)
        return (
          <button
            key={lang}
            type="button"
            class={classes(controls.option, controls.onPage, styles.language)}
            aria-pressed={isChosen}
            onClick={() => toggle(lang)}
          >
            <span class={controls.words}>
              <b class={styles.name} lang={lang}>
                <bdi>{LANGUAGE_NAMES[lang]}</bdi>
              </b>
              {stories > 0 && <small>{translatePlural('st.lang.stories', stories)}</small>}
            </span>
            {chosen.length > 1 && chosen[0] === lang && (
              <span class={classes(controls.badge, controls.sun)}>{translate('st.lang.main')}</span>
            )}
            <span class={styles.mark}>{isChosen && <CheckIcon />}</span>
          </button>
        )
      })}
      {isCut && (
        <button type="button" class={controls.quiet} onClick={() => setAll(true)}>
          {translate('st.lang.more')}
        </button>
      )}
    </div>
  )
}
