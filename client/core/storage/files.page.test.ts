/*
 * Runs the storage helpers against a faked shell and a faked browser. The Capacitor plugins are
 * replaced by recorders: file calls land in `written`, share sheets in `share`, and both are
 * emptied before each test. `isShell` picks the branch, so a test sets it before calling anything.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fileFromChunks, saveOrShare, toBase64 } from './files'

let isShell = false
// Read at call time: `vi.mock` is hoisted above `isShell`, and each test can still switch it.
vi.mock('../platform/app', () => ({ isNative: () => isShell }))

const written: [step: string, path: string, bytes: number][] = []
vi.mock('@capacitor/filesystem', () => {
  const note =
    (step: string) =>
    async ({ path, data }: { path: string; data: string }) => {
      written.push([step, path, atob(data).length])
      return { uri: 'file:///cache/story.mp4' }
    }
  return {
    Directory: { Cache: 'CACHE' },
    Filesystem: { writeFile: note('write'), appendFile: note('append') },
  }
})
const share = vi.fn()
vi.mock('@capacitor/share', () => ({ Share: { share: (offer: unknown) => share(offer) } }))

beforeEach(() => {
  written.length = 0
  share.mockReset()
})
afterEach(() => {
  vi.unstubAllGlobals()
})

async function* pieces(...sizes: number[]) {
  for (const size of sizes) yield new Uint8Array(size)
}

test('a long file reaches the shell in slices, and a closed share sheet is no error', async () => {
  isShell = true
  share.mockRejectedValue(new Error('Share canceled'))
  const file = await fileFromChunks(pieces(300_000, 300_000, 300_000), 'story.mp4', 'video/mp4')
  // Two pieces make 600,000 bytes, past the 524,288 of a slice, so they are written together; the
  // last 300,000 stay below it and are appended when the stream ends.
  expect(written).toEqual([
    ['write', 'shared/story.mp4', 600_000],
    ['append', 'shared/story.mp4', 300_000],
  ])
  expect(await file.share('Owl')).toBe(false)
  expect(share).toHaveBeenCalledWith({ files: ['file:///cache/story.mp4'], text: 'Owl' })
  expect(await saveOrShare(new Blob(['x']), 'story.mp4')).toBe(false)
  // Without “cancel” in its message or the name AbortError, a failure is thrown on.
  share.mockRejectedValue(new Error('No app can open this'))
  await expect(saveOrShare(new Blob(['x']), 'story.mp4')).rejects.toThrow('No app')
})

test('a browser that can’t share files, or not any more, downloads them under their name', async () => {
  isShell = false
  const clicked: string[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    clicked.push(this.download)
  })
  vi.stubGlobal('navigator', {})
  expect(await saveOrShare(new Blob(['x']), 'page.pdf')).toBe(true)

  // The tap is too long ago.
  const refuse = () => Promise.reject(new DOMException('', 'NotAllowedError'))
  // `share` fails under the name that `cameTooLate` looks for, so the download link takes over.
  vi.stubGlobal('navigator', { canShare: () => true, share: refuse })
  expect(await saveOrShare(new Blob(['x']), 'story.mp4')).toBe(true)
  expect(clicked).toEqual(['page.pdf', 'story.mp4'])
})

test('bytes survive as text', async () => {
  // 20,000 bytes need three conversions of at most 8,192, and hold all 256 values.
  const bytes = Uint8Array.from({ length: 20_000 }, (_, index) => index % 256)
  const text = atob(await toBase64(new Blob([bytes])))
  expect(Uint8Array.from(text, (character) => character.charCodeAt(0))).toEqual(bytes)
})
