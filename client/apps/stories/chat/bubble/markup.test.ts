/*
 * Checks the text functions behind the bubbles without drawing anything: cutting into blocks, bold
 * words, links and the one-line preview. Most tests are tables of a text and what must come of it,
 * with the text as the failure message. The last one measures time, since these functions must
 * stay quick on long texts of any shape.
 */
import { expect, it } from 'vitest'
import { translate } from '../../../../core/text/catalogue'
import { findLinks } from './links'
import { splitBold, splitChatBlocks } from './markup'
import { messagePreview } from './preview'

it('cuts a text into paragraphs, lists and tables', () => {
  const list = (isNumbered: boolean, ...items: string[]) => ({ kind: 'list', items, isNumbered })
  const paragraph = (text: string) => ({ kind: 'paragraph', text })
  const table = (...rows: string[][]) => ({ kind: 'table', rows })
  // The first item decides whether a whole list is numbered. A marker needs a space after it, so
  // `-one` stays a paragraph. A separator cell needs two dashes, except the last of several:
  // `|--|` leaves a table without rows, but `|-|` is a row that holds a dash.
  const cases: [text: string, ...blocks: unknown[]][] = [
    ['one\ntwo\n\n \nthree', paragraph('one\ntwo'), paragraph('three')],
    ['- one\n * two\n3. three', list(false, 'one', 'two', 'three')],
    ['first:\n1) one\n- two\nlast', paragraph('first:'), list(true, 'one', 'two'), paragraph('last')],
    ['-one\n1.two', paragraph('-one\n1.two')],
    ['| Age | Sleep |\n|---|:--:|\n|2|11|nap|', table(['Age', 'Sleep'], ['2', '11', 'nap'])],
    // What the developers' editor cut off.
    ['|a|b|\n| c | d\nend', table(['a', 'b']), paragraph('end')],
    ['|--|', table()],
    ['|', paragraph('|')],
    ['|-|', table(['-'])],
  ]
  for (const [text, ...blocks] of cases) expect(splitChatBlocks(text), text).toEqual(blocks)
})

// Bold pieces stand at odd places, so a text that begins in bold yields an empty piece first. Bold
// needs at least one letter and can't cross a line.
it('finds bold words within a line', () => {
  expect(splitBold('**one** and **two**')).toEqual(['', 'one', ' and ', 'two', ''])
  for (const text of ['**one\ntwo**', '****']) expect(splitBold(text)).toEqual([text])
})

it('finds the links of a text, and leaves the marks of a sentence out of them', () => {
  const cases: [text: string, ...links: string[]][] = [
    ['See https://a.example/b?c=1. Or (http://d.example).', 'https://a.example/b?c=1', 'http://d.example'],
    ['«https://a.example» and http://b.example/(c),d', 'https://a.example', 'http://b.example/(c),d'],
    ['[Name](https://a.example)', 'https://a.example'],
    ['[One](app://help-home) [[two](app://data)', 'One > help-home', '[two > data'],
    ['[https://a.example](app://data)', 'https://a.example > data'],
    ['https://a.example/[b [c](app://data)', 'https://a.example/[b', 'c > data'],
    ['[](app://data) [a](app://Data) [a\nb](app://data) [a] (app://data)'],
    ['[a](javascript:alert(1)) javascript:alert(1) http:// https://...'],
    ['https://a.example/\u202egnp.exe', 'https://a.example/'],
  ]
  for (const [text, ...links] of cases) {
    const found = findLinks(text).map(({ label, target }) => (label ? `${label} > ${target}` : target))
    expect(found, text).toEqual(links)
  }
})

// Words come first, then photos, files and the choices of cards. A text of spaces counts as none,
// and a link shows only its label.
it('says in one line what a message holds', () => {
  const message = { id: 'm1', fromDev: true, text: ' ', at: '' }
  const cards = { audio: [], sounds: [], choices: ['Yes', 'No'] }
  expect([
    messagePreview({ ...message, text: '**See** [your data](app://any/where) at https://a.example' }),
    messagePreview({ ...message, photos: ['p1'], files: [{ id: 'f1', name: 'a.pdf' }] }),
    messagePreview({ ...message, files: [{ id: 'f1', name: 'a.pdf' }], cards }),
    messagePreview({ ...message, cards }),
  ]).toEqual(['See your data at https://a.example', translate('chat.photo'), 'a.pdf', 'Yes · No'])
})

it('reads a text of any making in one go', () => {
  // Each text suits one search badly: 20,000 brackets share one label end and a target that never
  // closes, and 40,001 stars make 8,000 bold matches of five, so 16,001 pieces.
  const texts = [
    `https://${'.'.repeat(40_000)}a`,
    `https://a${'.'.repeat(40_000)}`,
    `${'['.repeat(20_000)}](app://${'a'.repeat(20_000)}`,
    'http://a[ '.repeat(4_000),
    `|--|${' '.repeat(40_000)}x|`,
    `-${' '.repeat(40_000)}`,
    '*'.repeat(40_001),
  ]
  const timeFor = (text: string) => {
    const start = performance.now()
    splitChatBlocks(text)
    // Links are sought in each piece, as when a message is drawn.
    splitBold(text).map(findLinks)
    return performance.now() - start
  }
  // A search that begins anew at each letter takes seconds, each time; a busy machine is quick now and then.
  for (const text of texts) {
    const times = [timeFor(text), timeFor(text), timeFor(text)]
    expect(Math.min(...times), text.slice(0, 20)).toBeLessThan(400)
  }
})
