/*
 * Checks which picked files a draft takes and which error it answers with, then how a second pick
 * joins the first. The pictures are real ones, since addAttachments has to decode them.
 */
import { beforeAll, expect, test } from 'vitest'
import { addAttachments, hasAttachment, isSendable, newDraft } from './draft'

/**
 * The limit itself still passes; one byte more is refused.
 */
const MEDIA_MAX = 52_428_800

let picture: Blob
beforeAll(async () => {
  const canvas = new OffscreenCanvas(20, 10)
  canvas.getContext('2d')
  picture = await canvas.convertToBlob()
})

const photos = (count: number) =>
  Array.from({ length: count }, (_, at) => file(`${at}.png`, 'image/png', picture))
const file = (name: string, type: string, ...parts: BlobPart[]) => new File(parts, name, { type })
/**
 * Only claims its size, so no test has to fill that much memory.
 */
const sized = (type: string, size: number) => Object.defineProperty(file('x', type), 'size', { value: size })

// Errors are compared as catalogue keys. A second file ends the work before the photos, so none of
// the three is taken; a broken picture costs the good one beside it, because photos are added
// together at the end.
test.for([
  { picked: () => photos(7), taken: '5 photos' },
  { picked: () => [file('a.pdf', '', 'a'), ...photos(1)], taken: '1 photos, a file' },
  { picked: () => [file('a.pdf', '', 'a'), file('b.pdf', '', 'b'), ...photos(3)], error: 'err.fileCount' },
  { picked: () => [file('a.pdf', '')], error: 'err.invalid' },
  { picked: () => [sized('video/mp4', MEDIA_MAX)], taken: 'a video' },
  {
    // A video that is too big doesn't keep the photo out.
    picked: () => [sized('video/mp4', MEDIA_MAX + 1), ...photos(1)],
    taken: '1 photos',
    error: 'err.videoTooBig',
  },
  { picked: () => [sized('text/plain', MEDIA_MAX + 1)], error: 'err.fileTooBig' },
  { picked: () => [...photos(1), file('broken.png', 'image/png', 'no picture')], error: 'err.photoProcess' },
])('takes what a message may carry, case %$', async ({ picked, taken = '', error = '' }) => {
  const draft = newDraft()
  const said = await addAttachments(draft, picked())
  const now = draft.get()
  const names = [
    now.photos.length && `${now.photos.length} photos`,
    now.video && 'a video',
    now.file && 'a file',
  ]
  expect(names.filter(Boolean).join(', ')).toBe(taken)
  expect(said).toBe(error)
  expect(isSendable(now)).toBe(hasAttachment(now))
})

test('a second pick fills up the photos, and replaces the video', async () => {
  const draft = newDraft()
  await addAttachments(draft, [...photos(2), sized('video/mp4', 1)])
  const first = draft.get().video
  await addAttachments(draft, [...photos(7), sized('video/webm', 2)])
  // Two photos leave room for three, so four of the seven are left out.
  expect(draft.get().photos.length).toBe(5)
  expect(draft.get().video).not.toBe(first)
})
