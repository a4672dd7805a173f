/** Who listens to the child at night: the phones by the crib. */

import { intlLocaleOf } from '../../../../shared/i18n/languages'
import { createStore } from '../../../core/platform/store'
import { diaryText } from '../../texts'
import { textsUnder } from './labels'

type Nanny = {
  /** It is this phone. */
  here: boolean
  /** It is another phone of the user. */
  mine: boolean
  name?: string | null
  since: string
  power?: { charging: boolean; level?: number | null } | null
}
type NannyState = { nannies: readonly Nanny[]; canWatch: boolean }

const state = createStore<NannyState>({ nannies: [], canWatch: false })
export const getNannyState = state.get
export const onNannyChange = state.on

/**
 * Null means no card: the user may not watch, or no phone but this one is listening. With several
 * others, the first in the list is shown.
 */
export function nannyPayload(nannies: readonly Nanny[], canWatch: boolean, lang: string) {
  const nanny = canWatch ? nannies.find(({ here }) => !here) : undefined
  if (!nanny) return null
  const { mine, name, since, power } = nanny
  // The level is a fraction, as the percent style multiplies by 100: 0.8 is shown as 80 percent,
  // in the digits of the language.
  const percent = (level: number) =>
    level.toLocaleString(intlLocaleOf(lang), { style: 'percent', maximumFractionDigits: 0 })
  // The test for a number lets an empty battery through, so 0 is shown as 0 percent, while a
  // missing level gives null.
  const battery =
    typeof power?.level === 'number' ? diaryText(lang, 'nanny.battery', { n: percent(power.level) }) : null
  // The user's own phone is called that even if it has a name; an empty name falls back to the
  // general word. While charging, the level is not told.
  return {
    who: mine ? diaryText(lang, 'nanny.myPhone') : name || diaryText(lang, 'nanny.someone'),
    since,
    power: power?.charging ? diaryText(lang, 'nanny.charging') : battery,
  }
}

export const nannyLabels = (lang: string) =>
  textsUnder(lang, {
    title: 'nanny.title',
    nobody: 'nanny.nobody',
    watch: 'nanny.watch',
    start: 'nanny.start',
    at: 'nanny.atCrib',
  })
