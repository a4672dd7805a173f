/** Names in notices and on the widget, as the family wrote them. */

import { isolated } from '../../core/text/locale'
import { currentLang } from '../../core/text/lookup'
import { diaryText } from '../texts'

export const childName = (child: { name?: string | null } | null | undefined, lang: string = currentLang) =>
  isolated(child?.name || diaryText(lang, 'dash.babyFallback'), lang)

/** Whom it is about comes first. */
export const withName = (name: string | undefined, text: string) => (name ? `${name} · ${text}` : text)
