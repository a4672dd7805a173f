/** The days and times that an export names: those of whoever asks for it. */

import { instantOf } from '../../rules/records'

/** The name of a time zone, or by how many minutes its clocks are behind UTC. */
export type ExportZone = string | number

const MOST_MINUTES = 900

/** The zone in `tz`, else the offset in `tzo`, else UTC. */
export function exportZone(query: URLSearchParams): ExportZone {
  const name = query.get('tz')
  if (name && formatterOf(name)) return name
  const behind = Number(query.get('tzo'))
  return Math.abs(behind) <= MOST_MINUTES ? behind : 0
}

/** The day of an instant as `YYYY-MM-DD`, with its hour and minute in two digits each. */
export function zoneParts(zone: ExportZone, instant: number): { day: string; hh: string; mm: string } {
  const formatter = typeof zone === 'string' && formatterOf(zone)
  if (!formatter) {
    const text = new Date(instant - Number(zone) * 60_000).toISOString()
    return { day: text.slice(0, 10), hh: text.slice(11, 13), mm: text.slice(14, 16) }
  }
  const parts = new Map(formatter.formatToParts(instant).map(({ type, value }) => [type, value]))
  const part = (type: Intl.DateTimeFormatPartTypes) => parts.get(type) ?? ''
  return { day: `${part('year')}-${part('month')}-${part('day')}`, hh: part('hour'), mm: part('minute') }
}

/** Making a formatter takes longer than using it for a whole export. */
const formatters = new Map<string, Intl.DateTimeFormat | undefined>()

/** Nothing for a name that is no time zone. */
function formatterOf(zone: string): Intl.DateTimeFormat | undefined {
  if (!formatters.has(zone)) formatters.set(zone, newFormatter(zone))
  return formatters.get(zone)
}

function newFormatter(timeZone: string) {
  try {
    return new Intl.DateTimeFormat('en-CA', {
      timeZone,
      hourCycle: 'h23',
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
    })
  } catch {
    return undefined
  }
}

/** The moment at which the diary's own clock shows what the zone's clock shows at an instant. */
export function wallInstant(zone: ExportZone, instant: number): number {
  if (!Number.isFinite(instant)) return Number.NaN
  const { day, hh, mm } = zoneParts(zone, instant)
  return instantOf(`${day}T${hh}:${mm}`)
}
