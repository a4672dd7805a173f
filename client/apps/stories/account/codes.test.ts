/*
 * Runs `normalizeCode` over codes in several scripts and inside links, and checks which codes
 * `TRANSFER_CODE` takes.
 */
import { expect, test } from 'vitest'
import { normalizeCode, TRANSFER_CODE } from './codes'

test.for<[string, string]>([
  ['ab2c3d', 'AB2C3D'],
  ['В Е К-234', 'BEK234'],
  ['к', 'K'],
  ['٤٧٢٩١٥', '472915'],
  ['۴۷۲۹۱۵', '472915'],
  ['４７２９１５', '472915'],
  ['ａｂ２ｃ３ｄ', 'AB2C3D'],
  ['https://example.com/transfer/ab2c3d?from=mail', 'AB2C3D'],
  ['nuvika://open?Join=ab2c3d&x=1', 'AB2C3D'],
  ['あ!', ''],
])('“%s” is the code “%s”', ([text, code]) => {
  expect(normalizeCode(text)).toBe(code)
})

test('a code has no more characters than it may, and one of the family app none that can be mistaken', () => {
  expect(normalizeCode('4729150', 6)).toBe('472915')
  expect(['AB2C3D', '472935'].every((code) => TRANSFER_CODE.test(code))).toBe(true)
  expect(['AB1C3D', 'ABIC3D', 'AB2C3', 'AB2C3DE', '472035'].some((code) => TRANSFER_CODE.test(code))).toBe(
    false,
  )
})
