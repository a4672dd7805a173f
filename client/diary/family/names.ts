/** Names in notices and on the widget, as the family wrote them. */

import { isRtl } from '../../../shared/i18n/languages'
import { currentLang } from '../../core/text/lookup'
import { diaryText } from '../texts'

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/
const ISOLATE = '\u2068'
const END_OF_ISOLATE = '\u2069'

/** A name that runs the other way keeps to itself: it would turn round the time or the dose beside it. */
export const isolated = (written: string, lang: string = currentLang): string =>
  isRtl(lang) || RIGHT_TO_LEFT.test(written) ? `${ISOLATE}${written}${END_OF_ISOLATE}` : written

export const childName = (child: { name?: string | null } | null | undefined, lang: string = currentLang) =>
  isolated(child?.name || diaryText(lang, 'dash.babyFallback'), lang)

/** Whom it is about comes first. */
export const withName = (name: string | undefined, text: string) => (name ? `${name} · ${text}` : text)
