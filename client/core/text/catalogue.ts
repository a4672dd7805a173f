export { isLanguage } from '../../../shared/i18n/languages'
export { capitalize, formatRange, isolated, isRtlDocument, joinNames } from './locale'
export {
  currentLang,
  hasTextKey,
  intlLocale,
  loadCatalogue,
  loadCurrentCatalogue,
  pluralIn,
  readOnlyTextsOf,
  saveLanguage,
  type TextKey,
  translate,
  translateIn,
  translatePlural,
} from './lookup'
