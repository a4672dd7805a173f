/** The cells of a table for spreadsheet programs. None of them can be read as a formula. */

/** What this app has formatted itself: dates, times and numbers. */
class MadeText {
  constructor(readonly text: string) {}
}

export type Cell = MadeText | string | number | null | undefined

/** They keep directions apart on a screen; a spreadsheet shows them as boxes. */
const ISOLATES = /[\u2066-\u2069]/g
const FORMULA = /^[=+@\t\r-]/
const NEEDS_QUOTES = /[";\n\r]/

export const made = (text: string): Cell => new MadeText(text.replace(ISOLATES, ''))

/** A length in whole minutes. */
export const minutesCell = (ms: number | null | undefined): Cell =>
  Number.isFinite(ms) ? made(String(Math.round(Number(ms) / 60_000))) : null

function cellText(cell: Cell): string {
  if (cell instanceof MadeText) return cell.text
  const text = String(cell ?? '').replace(ISOLATES, '')
  return FORMULA.test(text) ? `'${text}` : text
}

function csvCell(cell: Cell): string {
  const text = cellText(cell)
  return NEEDS_QUOTES.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** The document: a mark that tells its encoding, then one line for each row. */
export const csvDocument = (rows: readonly (readonly Cell[])[]): string =>
  `\uFEFF${rows.map((row) => `${row.map(csvCell).join(';')}\r\n`).join('')}`
