/** How a list of the diary's rows is asked for, page by page. */

import { clamp } from '../../core/platform/numbers.ts'
import type { DiaryRow } from '../../core/storage/diary'
import { byText, instantOf } from '../rules/records.ts'

/** The largest page of a list that begins at a time. */
export const FROM_PAGE_MAX = 1_000
const PAGE_MAX = 200
const USUAL_PAGE = 50

export function parseTime(text: string | null | undefined): number | undefined {
  const instant = instantOf(text)
  return Number.isNaN(instant) ? undefined : instant
}

export const clampLimit = (asked: string | null, max = PAGE_MAX): number =>
  clamp(Math.trunc(Number(asked)) || USUAL_PAGE, 1, max)

/** The rows with their newest first; those of one moment stay in their order. */
export function newestFirst<Row extends DiaryRow>(rows: readonly Row[], field = 'at'): Row[] {
  return rows
    .map((row) => ({ row, instant: parseTime(textOf(row[field])) ?? Number.NEGATIVE_INFINITY }))
    .sort((a, b) => compare(b.instant, a.instant))
    .map(({ row }) => row)
}

/** The same, but of one moment the larger id comes first, which is how a cursor counts. */
export const newestFirstById = <Row extends DiaryRow>(rows: readonly Row[], field?: string): Row[] =>
  newestFirst(
    [...rows].sort((a, b) => byText(b.id, a.id)),
    field,
  )

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)
const compare = (a: number, b: number) => Number(a > b) - Number(a < b)

/** `before` and `beforeId` name the last row of the page before; `from` begins the list at a time. */
export function pageRows<Row extends DiaryRow>(
  rows: readonly Row[],
  query: URLSearchParams,
  field = 'at',
): Row[] {
  const timeOf = (row: Row) => parseTime(textOf(row[field])) ?? Number.NEGATIVE_INFINITY
  const before = parseTime(query.get('before'))
  const beforeId = query.get('beforeId')
  const from = parseTime(query.get('from'))

  const isAfterCursor = (row: Row) =>
    before === undefined ||
    !beforeId ||
    timeOf(row) < before ||
    (timeOf(row) === before && byText(row.id, beforeId) < 0)
  const isInTime = (row: Row) => from === undefined || timeOf(row) >= from

  const max = from === undefined ? PAGE_MAX : FROM_PAGE_MAX
  return newestFirstById(rows, field)
    .filter((row) => isAfterCursor(row) && isInTime(row))
    .slice(0, clampLimit(query.get('limit'), max))
}
