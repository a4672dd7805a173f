/** How words are compared: without case, accents and endings, and with one slip of the finger forgiven. */

/** A word of a text, and where it stands there. */
export type Token = { s: string; from: number; to: number }

/** What a word of the query looks for. */
export type Term = {
  full: string
  /** The beginning that has to be found; an ending may differ. */
  stem: string
  /** The word has to begin with it. */
  start: boolean
  /** The longest word that can be meant. */
  max: number
  /** Nearly the same will do. */
  loose: boolean
}

const MARKS = /\p{M}/gu
const normal = new Map<string, string>()

/** A comma is read as the point of a number. */
function normChar(char: string): string {
  const known = normal.get(char)
  if (known !== undefined) return known
  const plain = char === ',' ? '.' : char.normalize('NFKD').replace(MARKS, '').toLowerCase()
  normal.set(char, plain)
  return plain
}

const WORD = /\d+(?:\.\d+)+|[\p{L}\p{N}]+/gu
const tokens = new Map<string, Token[]>()

/** Nothing of a diary that was wiped may stay in memory. */
export const forgetWords = () => tokens.clear()

/** The words of a text. Those of every text that was seen are remembered. */
export function tokensOf(text: string): Token[] {
  const known = tokens.get(text)
  if (known) return known
  let plain = ''
  // Where each character of the plain text comes from.
  const starts: number[] = []
  const ends: number[] = []
  let offset = 0
  for (const char of text) {
    const written = normChar(char)
    plain += written
    for (let index = 0; index < written.length; index += 1) {
      starts.push(offset)
      ends.push(offset + char.length)
    }
    offset += char.length
  }
  const found = [...plain.matchAll(WORD)].map(({ 0: s, index }) => ({
    s,
    from: starts[index] ?? 0,
    to: ends[index + s.length - 1] ?? text.length,
  }))
  tokens.set(text, found)
  return found
}

/** These are written without spaces: a word may stand anywhere between the others. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u
const ENDS_IN_VOWEL = /[аеиоуыэюяьaeiouy]$/

export const queryTerms = (query: string): Term[] => tokensOf(query).map(({ s }) => termOf(s))

function termOf(full: string): Term {
  const any = { full, max: Number.POSITIVE_INFINITY, loose: false }
  const { length } = full
  if (/\d/.test(full)) return { ...any, stem: full, start: /^\d/.test(full) }
  if (length >= 5) return { ...any, stem: full.slice(0, Math.max(4, length - 2)), start: false, loose: true }
  if (length === 4 && ENDS_IN_VOWEL.test(full)) return { ...any, stem: full.slice(0, 3), start: true, max: 5 }
  return { ...any, stem: full, start: length < 4 && !UNSPACED.test(full) }
}

/** 2 for a word that is meant, 1 for one that nearly is, else 0. */
export function termScore(word: string, { stem, start, max, loose }: Term): 0 | 1 | 2 {
  const isMeant = start ? word.startsWith(stem) && word.length <= max : word.includes(stem)
  if (isMeant) return 2
  if (!loose) return 0
  const lengths = [stem.length - 1, stem.length, stem.length + 1].filter((length) => length <= word.length)
  return lengths.some((length) => oneEditApart(word.slice(0, length), stem)) ? 1 : 0
}

/** One letter more, less, another, or two that changed places. */
export function oneEditApart(a: string, b: string): boolean {
  if (a === b) return true
  if (Math.abs(a.length - b.length) > 1) return false
  let same = 0
  while (same < Math.min(a.length, b.length) && a[same] === b[same]) same += 1
  const without = (text: string) => text.slice(0, same) + text.slice(same + 1)
  if (a.length > b.length) return without(a) === b
  if (b.length > a.length) return without(b) === a
  if (a.slice(same + 1) === b.slice(same + 1)) return true
  const areSwapped = a[same] === b[same + 1] && a[same + 1] === b[same]
  return areSwapped && a.slice(same + 2) === b.slice(same + 2)
}
