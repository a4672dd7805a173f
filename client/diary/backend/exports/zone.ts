/** The days and times that an export names: those of whoever asks for it. */

import { instantOf, isoOf } from '../../rules/records'
import { isZone, zoneOffsetMs } from '../../rules/zoneTime'

/** The name of a time zone, or by how many minutes its clocks are behind UTC. */
export type ExportZone = string | number

const MOST_MINUTES = 900

/** The zone in `tz`, else the offset in `tzo`, else UTC. */
export function exportZone(query: URLSearchParams): ExportZone {
  const name = query.get('tz')
  if (name && isZone(name)) return name
  const behind = Number(query.get('tzo'))
  return Math.abs(behind) <= MOST_MINUTES ? behind : 0
}

/** The day of an instant as `YYYY-MM-DD`, with its hour and minute in two digits each. */
export function zoneParts(zone: ExportZone, instant: number): { day: string; hh: string; mm: string } {
  const aheadMs = typeof zone === 'number' ? -zone * 60_000 : zoneOffsetMs(instant, zone)
  const text = isoOf(instant + aheadMs) ?? ''
  return { day: text.slice(0, 10), hh: text.slice(11, 13), mm: text.slice(14, 16) }
}

/** The moment at which the diary's own clock shows what the zone's clock shows at an instant. */
export function wallInstant(zone: ExportZone, instant: number): number {
  if (!Number.isFinite(instant)) return Number.NaN
  const { day, hh, mm } = zoneParts(zone, instant)
  return instantOf(`${day}T${hh}:${mm}`)
}
