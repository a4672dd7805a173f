/*
 * Checks where inPhrases puts its zero-width spaces, and that marking twice adds none, since the
 * watcher sees its own writes.
 */
import { expect, test } from 'vitest'
import { inPhrases } from './phrases'

test.each([
  ['だれのためのおはなしですか？', 'だれのための|おはなしですか？'],
  ['自分のアイデア', '自分の|アイデア'],
  ['お知らせします、ご確認ください', 'お知らせします、ご確認ください'],
  ['英語', '英語'],
])('“%s” breaks between its phrases', (text, phrases) => {
  expect(inPhrases(text).replaceAll('\u200b', '|')).toBe(phrases)
  expect(inPhrases(inPhrases(text))).toBe(inPhrases(text))
})
