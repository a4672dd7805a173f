/*
 * Holds the words shown for screens that aren't ready, in Russian and English, and picks one by
 * its name for the app's current language.
 */
import { currentLang } from '../../../core/text/catalogue'

/** These words leave the app together with the last screen that is still missing. */
const TEXTS = {
  ru: {
    title: 'Здесь пока пусто',
    text: 'Этот экран ещё не готов. Он появится с одним из следующих обновлений.',
    link: 'Эту ссылку здесь пока не открыть',
    linkText: 'Попробуйте позже: страница ещё не готова. А сказки на вечер уже на месте.',
    open: 'Открыть сказки',
  },
  en: {
    title: 'Nothing here yet',
    text: 'This screen isn’t ready. It will come with one of the next updates.',
    link: 'This link can’t be opened here yet',
    linkText: 'Please try later: the page isn’t ready. Tonight’s stories are.',
    open: 'Open the stories',
  },
}

/**
 * Every language but Russian gets the English words. The names come from the English table.
 */
export const soonText = (name: keyof typeof TEXTS.en) => TEXTS[currentLang === 'ru' ? 'ru' : 'en'][name]
