/** Finds the links of a developers' text: `[label](app://target)` and plain web addresses. */

export type ChatLink = {
  from: number
  to: number
  /** Where it leads: a web address, or the target of a link into the app. */
  target: string
  /** Only links into the app have one; an address is shown as it is. */
  label?: string
}

const LINK_START = /\[|https?:\/\//g
const LABEL_END = /[\]\n]/g
const APP_TARGET = /\]\(app:\/\/([a-z\d/-]+)\)/y
/** Marks of direction may stand around an address. Within it they could make it read like another one. */
const ADDRESS = /https?:\/\/[^\s\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]+/y
const AFTER_ADDRESS = '.,;:!?)»"\''

/** From left to right. Goes over the text once, whatever it is made of: a search for each bracket would not. */
export function findLinks(text: string): ChatLink[] {
  const links: ChatLink[] = []
  const appLinkAt = appLinksOf(text)
  let start = matchAt(LINK_START, text, 0)
  while (start) {
    const from = start.index
    const link = start[0] === '[' ? appLinkAt(from) : addressAt(text, from, start[0].length)
    if (link) links.push(link)
    start = matchAt(LINK_START, text, link?.to ?? from + start[0].length)
  }
  return links
}

function matchAt(pattern: RegExp, text: string, from: number): RegExpExecArray | null {
  pattern.lastIndex = from
  return pattern.exec(text)
}

function appLinksOf(text: string) {
  // All brackets before the end of a label share it.
  let labelEnd = -1
  let target: RegExpExecArray | null = null
  return (from: number): ChatLink | undefined => {
    if (labelEnd < from) {
      labelEnd = matchAt(LABEL_END, text, from)?.index ?? text.length
      target = matchAt(APP_TARGET, text, labelEnd)
    }
    const label = text.slice(from + 1, labelEnd)
    if (!target?.[1] || !label) return undefined
    return { from, to: labelEnd + target[0].length, target: target[1], label }
  }
}

function addressAt(text: string, from: number, schemeLength: number): ChatLink | undefined {
  let to = from + (matchAt(ADDRESS, text, from)?.[0].length ?? 0)
  // The marks that end a sentence are not the address's.
  while (to > from && AFTER_ADDRESS.includes(text.charAt(to - 1))) to--
  return to > from + schemeLength ? { from, to, target: text.slice(from, to) } : undefined
}
