/**
 * The small markup of the developers' texts: paragraphs, lists, tables, bold words, web addresses and links into the
 * app. A text comes from outside, so that each search here goes over it once, however it is made.
 */

export type ChatBlock =
  | { kind: 'paragraph'; text: string }
  | { kind: 'list'; items: string[]; isNumbered: boolean }
  /** The first row is the header. */
  | { kind: 'table'; rows: string[][] }

const LIST_ITEM = /^\s*(?:[-*•]|\d+[.)])\s+(.*)$/s
const SEPARATOR_CELL = /^\s*:?-{2,}:?\s*$/
/** The last one may be cut short. */
const LAST_SEPARATOR_CELL = /^\s*:?-*:?$/

/** Cuts a text into its paragraphs, lists and tables. */
export function splitChatBlocks(text: string): ChatBlock[] {
  const lines = text.split('\n')
  const blocks: ChatBlock[] = []
  let at = 0
  /** The lines from here on that belong together. */
  function take(belongs: (line: string) => boolean): string[] {
    const from = at
    while (at < lines.length && belongs(lines[at] ?? '')) at++
    return lines.slice(from, at)
  }

  while (at < lines.length) {
    const rows = take(isTableRow)
    if (rows.length > 0) {
      const cells = rows.map(cellsOf).filter((row) => !isSeparator(row))
      blocks.push({ kind: 'table', rows: cells.map((row) => row.map((cell) => cell.trim())) })
      // The row at which a text was cut off.
      if (lines[at]?.trimStart().startsWith('|')) at++
      continue
    }
    const items = take(isListItem)
    if (items[0] !== undefined) {
      const isNumbered = /^\s*\d/.test(items[0])
      blocks.push({ kind: 'list', items: items.map((line) => LIST_ITEM.exec(line)?.[1] ?? ''), isNumbered })
      continue
    }
    const words = take((line) => line.trim() !== '' && !isTableRow(line) && !isListItem(line))
    if (words.length > 0) blocks.push({ kind: 'paragraph', text: words.join('\n') })
    else at++
  }
  return blocks
}

function isTableRow(line: string): boolean {
  const row = line.trim()
  return row.length > 1 && row.startsWith('|') && row.endsWith('|')
}

const isListItem = (line: string) => LIST_ITEM.test(line)

const cellsOf = (line: string) => line.trim().slice(1, -1).split('|')

function isSeparator(cells: string[]): boolean {
  const last = cells.at(-1) ?? ''
  const isEnded = SEPARATOR_CELL.test(last) || (cells.length > 1 && LAST_SEPARATOR_CELL.test(last))
  return isEnded && cells.slice(0, -1).every((cell) => SEPARATOR_CELL.test(cell))
}

/** Cuts a text at its bold words: every second piece is bold. */
export const splitBold = (text: string) => text.split(/\*\*(.+?)\*\*/)
