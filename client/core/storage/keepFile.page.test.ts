/*
 * Drives `keepFile` with a store that refuses blobs, and reads the text back through `fileOf`.
 */
import { expect, test } from 'vitest'
import { fileOf, type KeptFile, keepFile } from './keepFile'

test('a window that takes no files into its database keeps them as texts', async () => {
  let kept: KeptFile | undefined
  const keep = async (file: KeptFile) => {
    if (file instanceof Blob) throw new DOMException('', 'UnknownError')
    kept = file
  }
  // 44 is a comma, where `fileOf` splits the address; base64 hides it.
  const bytes = new Uint8Array([0, 255, 10, 44])
  await keepFile(new Blob([bytes], { type: 'image/png' }), keep)
  const file = fileOf(kept ?? '')
  expect([file.type, new Uint8Array(await file.arrayBuffer())]).toEqual(['image/png', bytes])
})
