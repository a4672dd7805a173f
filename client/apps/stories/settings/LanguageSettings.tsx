/*
 * Draws the sheet for two separate choices: the language of the app itself, and the languages in
 * which stories are shown. Story languages are written straight to the store behind
 * setPrimaryStoryLang and toggleStoryLang, and the result comes back through the storyLangs prop,
 * so the sheet holds no copy of it. The app language goes through AppLanguagePicker, which saves,
 * pushes and then switches, in that order, and keeps its own open, busy and error state. Both
 * choices draw their options with LanguageList, which knows nothing of what a pick does.
 */
import { useState } from 'preact/hooks'
import { isLanguage, LANGUAGE_NAMES, type Language, languagesFor } from '../../../../shared/i18n/languages'
import { currentLang, translate, translatePlural } from '../../../core/text/catalogue'
import { switchLanguage } from '../../../core/text/switchLanguage'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon, CloseIcon, DownIcon } from '../../../kit/icons'
import { StarIcon } from '../../../kit/moreIcons'
import { Sheet } from '../../../kit/Sheet'
import { setPrimaryStoryLang, toggleStoryLang } from '../content/langs'
import { pushAppLang } from './appLanguage'
import styles from './LanguageSettings.module.css'
import { orderAppLanguages } from './languageOrder'
import { Card } from './rows'

/** How many stories there are in a language. */
export type AvailableLanguage = { lang: string; stories: number }

/**
 * The resolved value is ignored; only a rejection counts, as it stops the switch and shows an
 * error.
 */
type Save = (language: Language) => Promise<unknown>

type LanguageSettingsProps = {
  /**
   * The order matters: the first is the primary one, drawn with a star and without a remove
   * button.
   */
  storyLangs: Language[]
  /**
   * May be empty, for example while the answer is still on its way; the sheet then falls back to a
   * fixed list.
   */
  avail: AvailableLanguage[]
  saveAppLang?: Save
  onClose: () => void
}

/** The language of the buttons, and the languages of the stories. */
export default function LanguageSettings(props: LanguageSettingsProps) {
  const { avail, storyLangs } = props
  // Codes that isLanguage doesn't accept are dropped here, since LANGUAGE_NAMES and the language
  // setters work with Language alone.
  const withStories = avail.map(({ lang }) => lang).filter(isLanguage)
  // Chosen languages are added to those with stories, so that one whose stories are gone can still
  // be found in the list and unpicked. With avail ['en'] and storyLangs ['en', 'ru'], 'ru' stays
  // on offer. If nothing usable came in avail, the list from languagesFor is shown instead.
  const offered = withStories.length > 0 ? [...withStories, ...storyLangs] : languagesFor('stories')
  // Built from the unfiltered avail, which does no harm: lookups come only from offered languages.
  const storiesIn = new Map(avail.map(({ lang, stories }) => [lang, stories]))
  return (
    <Sheet title={translate('st.set.languages')} wide onClose={props.onClose}>
      <Card title={translate('st.lang.app')} hint={translate('st.lang.appHint')}>
        <AppLanguagePicker current={currentLang} save={props.saveAppLang} />
      </Card>
      <Card
        title={translate('st.lang.title')}
        hint={translate(storyLangs.length > 1 ? 'st.lang.hintMany' : 'st.lang.hintOne')}
      >
        <ul class={classes(controls.chips, styles.chosen)}>
          {storyLangs.map((lang, index) => (
            <li key={lang}>
              <button
                type="button"
                class={controls.chip}
                aria-pressed={index === 0}
                lang={lang}
                onClick={() => setPrimaryStoryLang(lang)}
              >
                {index === 0 && <StarIcon lit />}
                {LANGUAGE_NAMES[lang]}
              </button>
              {index > 0 && (
                <button
                  type="button"
                  class={classes(controls.bare, styles.remove)}
                  aria-label={translate('st.lang.remove', { lang: LANGUAGE_NAMES[lang] })}
                  onClick={() => toggleStoryLang(lang)}
                >
                  <CloseIcon />
                </button>
              )}
            </li>
          ))}
        </ul>
      </Card>
      <Card
        title={translate('st.lang.catalog')}
        hint={withStories.length > 0 ? translate('st.lang.addHint') : undefined}
      >
        <LanguageList
          languages={orderAppLanguages(offered)}
          isChosen={(lang) => storyLangs.includes(lang)}
          note={(lang) => {
            // A chosen language that is missing from avail counts as 0, and 0 gives no note rather
            // than a line saying "0 stories".
            const stories = storiesIn.get(lang) ?? 0
            return stories > 0 ? translatePlural('st.lang.stories', stories) : undefined
          }}
          onPick={toggleStoryLang}
        />
      </Card>
    </Sheet>
  )
}

/** Changes the language of the app, which then opens anew. */
export function AppLanguagePicker({ current, save }: { current: Language; save?: Save }) {
  // While this is true, the picker's own sheet lies over the one that holds the button.
  const [isOpen, setOpen] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState<string>()
  // One way out for the close button, the back gesture and a pick of the current language; it
  // clears the error so that an old failure doesn't greet the next opening.
  const back = useNestedBack(isOpen, () => {
    setOpen(false)
    setError(undefined)
  })

  async function choose(language: Language) {
    // The options in the list stay enabled during a save, so this check is what keeps a second
    // pick from starting another one.
    if (isBusy) return
    // Picking the language already in use saves nothing and just closes the sheet.
    if (language === current) return back()
    setBusy(true)
    setError(undefined)
    try {
      // The order matters: if the save or the push rejects, switchLanguage is not reached and the
      // app stays in its old language. Without a save function the first step is skipped.
      await save?.(language)
      await pushAppLang(language)
      switchLanguage(language)
    } catch (failure) {
      // An Error with an empty message, or a thrown value that is no Error, gets the general text,
      // so the alert is never blank.
      setError((failure instanceof Error && failure.message) || translate('err.saveFailed'))
      // Busy ends only on failure. After a successful switch it stays on, which keeps further
      // picks out while the app opens anew.
      setBusy(false)
    }
  }

  return (
    <>
      <button
        type="button"
        class={controls.chip}
        aria-haspopup="dialog"
        disabled={isBusy}
        onClick={() => setOpen(true)}
      >
        {LANGUAGE_NAMES[current]}
        <DownIcon />
      </button>
      {isOpen && (
        <Sheet title={translate('set.language')} wide onClose={back}>
          {error && (
            <p class={controls.note} role="alert">
              {error}
            </p>
          )}
          <LanguageList
            languages={orderAppLanguages(languagesFor('stories'))}
            isChosen={(lang) => lang === current}
            onPick={choose}
          />
        </Sheet>
      )}
    </>
  )
}

type LanguageListProps = {
  languages: Language[]
  isChosen: (language: Language) => boolean
  /**
   * Left out by the app language picker; an undefined result leaves the small line empty.
   */
  note?: (language: Language) => string | undefined
  onPick: (language: Language) => unknown
}

function LanguageList(props: LanguageListProps) {
  return (
    <ul class={styles.list}>
      {props.languages.map((language) => {
        // Asked once per row, so that the check mark and aria-current agree. When false,
        // aria-current becomes undefined and the attribute is left off altogether.
        const isChosen = props.isChosen(language)
        return (
          <li key={language}>
            <button type="button" aria-current={isChosen || undefined} onClick={() => props.onPick(language)}>
              <span>
                <bdi lang={language}>{LANGUAGE_NAMES[language]}</bdi>
                <small>{props.note?.(language)}</small>
              </span>
              {isChosen && <CheckIcon />}
            </button>
          </li>
        )
      })}
    </ul>
  )
}
