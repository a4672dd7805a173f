/*
 * Checks that long names lose characters before their ending, and that no name can point to
 * another folder.
 */
import { expect, test } from 'vitest'
import { cachedName, postedName } from './files'

test('a file keeps its name and ending as far as a phone and the service can take them', () => {
  const long = `${'ж'.repeat(250)}.jpeg`
  expect(postedName(long)).toBe(`${'ж'.repeat(195)}.jpeg`)
  const cached = cachedName(long)
  // Each ж takes two bytes: 125 of them and ".jpeg" make 250 + 5 = 255.
  expect([new TextEncoder().encode(cached).length, cached.slice(-6)]).toEqual([255, 'ж.jpeg'])
  expect(['plan.pdf', 'cat\u202egpj.apk', '../../etc/x', 'a\\b\nc', '..', '.', ''].map(cachedName)).toEqual([
    'plan.pdf',
    'catgpj.apk',
    '.._.._etc_x',
    'a_b_c',
    '_',
    '_',
    '_',
  ])
})
