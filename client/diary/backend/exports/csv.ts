/** One kind of a child's records as a table for spreadsheet programs. */

import { METRIC } from '../../../core/platform/units'
import type { Kind } from '../../../core/storage/diary'
import { isLanguage } from '../../../core/text/catalogue'
import { byText, inOrder, instantOf } from '../../rules/records'
import { localUser, resolveBaby } from '../baby'
import { milestonesOf } from '../development'
import { parseTime } from '../lists'
import { Refusal, registerTeller } from '../router'
import { rowsOfBaby } from '../rows'
import { csvDocument } from './cells'
import { CSV_KINDS, type Source } from './columns'
import { exportZone, zoneParts } from './zone'

type TableKind = keyof typeof CSV_KINDS
/**
 * `hasOwn` keeps out inherited names such as 'constructor', which `in` would accept.
 */
const isTableKind = (kind: unknown): kind is TableKind =>
  typeof kind === 'string' && Object.hasOwn(CSV_KINDS, kind)

/** They are noted by day, without a time. */
const BY_DAY: Kind[] = ['vaccinations']

registerTeller('GET', 'export.csv', async (request) => {
  const { diary, now, query } = request
  const { baby } = await resolveBaby(request)
  const kind = query.get('kind')
  const from = parseTime(query.get('from'))
  const to = parseTime(query.get('to'))
  // A period may begin and end at the same instant; only an end before the start is refused.
  if (!isTableKind(kind) || from === undefined || to === undefined || to < from) {
    throw new Refusal(400, 'err.invalid')
  }
  const user = await localUser(diary)
  const lang = isLanguage(user?.lang) ? user.lang : 'ru'

  const zone = exportZone(query)
  // Days are compared as text in the reader's zone. The upper comparison cuts to ten characters
  // because '2026-03-09T08:00:00Z' sorts after '2026-03-09' and would otherwise fall out of its
  // own last day.
  const [firstDay, lastDay] = [from, to].map((instant) => zoneParts(zone, instant).day)
  // Some rows tell a time of that day, too.
  const isDayInside = (day: unknown) =>
    typeof day === 'string' && !!firstDay && !!lastDay && firstDay <= day && day.slice(0, 10) <= lastDay
  const byDay = <Row>(rows: Row[], dayOf: (row: Row) => unknown) =>
    rows.filter((row) => isDayInside(dayOf(row))).sort((a, b) => byText(String(dayOf(a)), String(dayOf(b))))

  // Hands a kind's rows to the table's builder, without those that are merely planned. `field`
  // names the time to sort and filter by.
  const rowsOf: Source['rows'] = async (kind, field = 'at') => {
    const rows = (await rowsOfBaby(diary, kind, baby)).filter(({ planned }) => !planned)
    if (BY_DAY.includes(kind)) return byDay(rows, (row) => row[field])
    // These rows are held against the exact instants, both ends included, and not against whole
    // days.
    return inOrder(rows, (row) => row[field]).filter((row) => {
      const instant = instantOf(row[field])
      return from <= instant && instant <= to
    })
  }
  // Rows and milestones are passed as functions, so a builder loads just what its table needs.
  const table = await CSV_KINDS[kind]({
    reader: { lang, units: user?.units ?? METRIC, zone, now, wear: baby.wear },
    rows: rowsOf,
    milestones: async () => byDay(await milestonesOf(diary, baby), ({ date }) => date),
  })
  return new Response(csvDocument(table), { headers: { 'Content-Type': 'text/csv; charset=utf-8' } })
})
