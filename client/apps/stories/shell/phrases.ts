/**
 * Lets Japanese headings and buttons break between phrases, as `word-break: auto-phrase` does in browsers that know it.
 * Safari breaks them between any two characters, and tears words.
 */

/** Where a phrase begins: with a character of meaning after small ones, or with a polite お after a particle. */
const BETWEEN_PHRASES =
  /(?<=[\p{Script=Hiragana}、。！？」』）])(?<![おご])(?=[\p{Script=Han}\p{Script=Katakana}\w「『（])|(?<=[のをは])(?=お)/gu
const MAY_BREAK = '\u200b'

/** The words of an open book are measured and marked one by one. */
const TEXTS = ':is(h1, h2, h3, button):not([data-segment] *)'

export const inPhrases = (text: string) => text.replace(BETWEEN_PHRASES, MAY_BREAK)

export function breakBetweenPhrases() {
  document.documentElement.dataset.phrases = ''
  const watcher = new MutationObserver((changes) => {
    for (const { type, target, addedNodes } of changes)
      for (const node of type === 'characterData' ? [target] : addedNodes) mark(node)
  })
  mark(document.body)
  watcher.observe(document.body, { subtree: true, childList: true, characterData: true })
}

function mark(root: Node) {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  for (let node: Node | null = root; node; node = texts.nextNode()) {
    if (!(node instanceof Text) || !node.parentElement?.closest(TEXTS)) continue
    const marked = inPhrases(node.data)
    if (marked !== node.data) node.data = marked
  }
}
