/** Rows with the moment that each counts for. A child has thousands of them: their times are read once. */

import { byText, instantOf } from '../../rules/records'

export type Dated<Row> = { row: Row; at: number }

/** Those whose time nobody can read are left out. */
export function dated<Row>(rows: readonly Row[], timeOf: (row: Row) => unknown): Dated<Row>[] {
  return rows.map((row) => ({ row, at: instantOf(timeOf(row)) })).filter(({ at }) => !Number.isNaN(at))
}

type Rows<Row> = readonly Dated<Row>[]

export const since = <Row>(rows: Rows<Row>, from: number): Dated<Row>[] => rows.filter(({ at }) => at >= from)

export const rowsIn = <Row>(rows: Rows<Row>): Row[] => rows.map(({ row }) => row)

const byTime = <Row extends { id: string }>(a: Dated<Row>, b: Dated<Row>) =>
  a.at - b.at || byText(a.row.id, b.row.id)

export const oldestFirst = <Row extends { id: string }>(rows: Rows<Row>): Dated<Row>[] =>
  [...rows].sort(byTime)
export const newestFirst = <Row extends { id: string }>(rows: Rows<Row>): Dated<Row>[] =>
  oldestFirst(rows).reverse()

/** The newest row, or the newest of those that are wanted. */
export function newest<Row extends { id: string }>(
  rows: Rows<Row>,
  isWanted: (row: Row) => boolean = () => true,
): Dated<Row> | undefined {
  return rows.reduce<Dated<Row> | undefined>(
    (last, dated) => ((last && byTime(last, dated) > 0) || !isWanted(dated.row) ? last : dated),
    undefined,
  )
}

export function oldest<Row extends { id: string }>(rows: Rows<Row>): Dated<Row> | undefined {
  return rows.reduce<Dated<Row> | undefined>(
    (first, row) => (first && byTime(first, row) < 0 ? first : row),
    undefined,
  )
}

// Without rows, these are infinitely far away.
export const earliest = (rows: readonly { at: number }[]): number =>
  rows.reduce((first, { at }) => Math.min(first, at), Number.POSITIVE_INFINITY)
export const latest = (rows: readonly { at: number }[]): number =>
  rows.reduce((last, { at }) => Math.max(last, at), Number.NEGATIVE_INFINITY)
