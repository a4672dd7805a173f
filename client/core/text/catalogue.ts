import { formatDuration } from '../platform/duration'
import { ageText } from './age'
import { currentLang, hasTextKey, translateIn } from './lookup'

export { isLanguage } from '../../../shared/i18n/languages'
export { capitalize, formatRange, isRtlDocument } from './locale'
export {
  currentLang,
  hasTextKey,
  intlLocale,
  loadCatalogue,
  loadCurrentCatalogue,
  pluralIn,
  saveLanguage,
  type TextKey,
  translate,
  translateIn,
  translatePlural,
} from './lookup'
export { switchLanguage } from './switchLanguage'

export const durationLabel = (ms: number) => formatDuration(ms, currentLang)

export const babyAgeLabel = (birthDay: string, now = new Date()) => ageText(birthDay, currentLang, now)

/** A verb of the diary in the child's grammatical gender. */
export function verbLabel(lang: string, gender: string | undefined, verb: string): string {
  const key = `verb.${verb}.${gender === 'f' ? 'f' : 'm'}`
  return hasTextKey(key) ? translateIn(lang, key) : key
}
