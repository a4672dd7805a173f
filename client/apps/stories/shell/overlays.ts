import type { LibraryStory } from '../../../../shared/stories/records'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { ROLE_COLORS, ROLE_ICONS } from '../../../kit/Face'
import type { HistoryEntry } from '../content/history'
import { gameAgeBand } from '../content/playTables'

/** What the World tab offers to a family without heroes, and without places. */
export const HERO_QUICK_ADD = (['girl', 'boy', 'mom', 'dad', 'pet', 'toy'] as const).map((role) => ({
  role,
  label: `st.role.${role}` as const,
  Icon: ROLE_ICONS[role],
  color: ROLE_COLORS[role],
}))
export const PLACE_QUICK_ADD = [
  'st.spot.out',
  'st.spot.yard',
  'st.spot.granny',
  'st.theme.kindergarten',
] as const satisfies readonly TextKey[]

export function historyProgressText(entry: HistoryEntry): string {
  return entry.done
    ? translate('st.hist.done')
    : translate('st.hist.page', { n: entry.page, total: entry.pages })
}

export function historyPercent(entry: HistoryEntry): number {
  return entry.done ? 100 : Math.round((entry.page / Math.max(1, entry.pages)) * 100)
}

/** The toys made for this age first, then the youngest first. */
export function sortToys(items: LibraryStory[], years: number): LibraryStory[] {
  const band = gameAgeBand(years)
  const isOtherAge = (item: LibraryStory) => Number(gameAgeBand(item.age) !== band)
  return [...items].sort((one, other) => isOtherAge(one) - isOtherAge(other) || one.age - other.age)
}
