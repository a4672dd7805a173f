/** The languages a family reads in, the primary one first; they may differ from the language of the app. */

import { isLanguage, type Language, languagesFor } from '../../../../shared/i18n/languages'
import { listOf, parseJson } from '../../../core/platform/outside'
import { safeGet } from '../../../core/platform/storage'
import { savedStore, useStore } from '../../../core/platform/store'
import { currentLang } from '../../../core/text/catalogue'
import { toggled } from '../../../kit/toggled'
import { clearBookVersions } from './bookVersions'

const LANGS_KEY = 'stories.langs'

const offered = languagesFor('stories')
const usual: Language[] = [offered.includes(currentLang) ? currentLang : 'en']

const storyLangs = savedStore(LANGS_KEY, soundLangs, usual)

function soundLangs(list: unknown): Language[] | undefined {
  const sound = listOf(list).filter((code): code is Language => isLanguage(code) && offered.includes(code))
  return sound.length > 0 ? [...new Set(sound)] : undefined
}

export const useStoryLangs = (): Language[] => useStore(storyLangs)

/** The language in which stories are ordered and the library is loaded. */
export const primaryStoryLang = (): Language => storyLangs.get()[0] ?? 'en'

/** Whether the family ever chose its languages. */
export const hasStoredStoryLangs = () => soundLangs(parseJson(safeGet(LANGS_KEY))) !== undefined

export function setStoryLangs(list: readonly string[]): Language[] {
  const langs = soundLangs(list) ?? usual
  // The versions chosen for single books belonged to the old primary language.
  if (langs[0] !== primaryStoryLang()) clearBookVersions()
  storyLangs.set(langs)
  return langs
}

export const setPrimaryStoryLang = (lang: Language) =>
  setStoryLangs([lang, ...storyLangs.get().filter((other) => other !== lang)])

/** Adds or removes a language; the last one stays. */
export function toggleStoryLang(lang: Language): Language[] {
  const langs = toggled(storyLangs.get(), lang)
  return langs.length > 0 ? setStoryLangs(langs) : storyLangs.get()
}
