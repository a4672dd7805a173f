/** Hands finished files and texts to the family: through the system's share sheet, or as a download. */

import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { isNative } from '../platform/app'
import { quietly } from '../platform/jobs'
import { translate } from '../text/catalogue'

const WRITE_LIMIT_MS = 4_000
const SLICE_BYTES = 524_288
const DOWNLOAD_LIFE_MS = 60_000
/** One conversion takes no more arguments than this. */
const TEXT_SLICE = 8_192

/** Whether a failure is the user's own change of mind. */
export const cancelled = (error: unknown): boolean =>
  error instanceof Error && (error.name === 'AbortError' || /cancel/i.test(error.message))

/** The text to show when sharing failed. */
export function shareError(error: unknown): string {
  console.error('share', error)
  return translate('err.shareFailed')
}

/** Resolves false when the user closed the share sheet, true when the file was shared or downloaded. */
export async function saveOrShare(
  blob: Blob,
  fileName: string,
  text?: string,
  nativePath?: string,
): Promise<boolean> {
  if (!isNative()) return shareInBrowser(blob, fileName, text)
  const uri = (nativePath && (await copyToCache(nativePath, fileName))) || (await writeFile(blob, fileName))
  return unlessCancelled(() => Share.share({ files: [uri], ...(text && { text }) }))
}

/** Whether this machine has a share sheet for texts. */
export const canShareText = () => isNative() || typeof navigator.share === 'function'

/** Resolves false when the user closed the share sheet, or there is none. */
export async function shareText(text: string): Promise<boolean> {
  if (!canShareText()) return false
  return unlessCancelled(() => (isNative() ? Share.share({ text }) : navigator.share({ text })))
}

/** A browser lets a page share or copy only soon after a tap. */
export const cameTooLate = (error: unknown) => error instanceof Error && error.name === 'NotAllowedError'

async function unlessCancelled(share: () => Promise<unknown>): Promise<boolean> {
  try {
    await share()
    return true
  } catch (error) {
    if (cancelled(error)) return false
    throw error
  }
}

async function shareInBrowser(blob: Blob, fileName: string, text?: string): Promise<boolean> {
  const file = new File([blob], fileName, { type: blob.type })
  if (navigator.canShare?.({ files: [file] })) {
    try {
      return await unlessCancelled(() => navigator.share({ files: [file], ...(text && { text }) }))
    } catch (error) {
      // What took long to make can still be downloaded.
      if (!cameTooLate(error)) throw error
    }
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = fileName
  document.body.append(link)
  link.click()
  link.remove()
  setTimeout(() => URL.revokeObjectURL(link.href), DOWNLOAD_LIFE_MS)
  return true
}

// ---- Files of the shell ----

/** Another app may still read them when its share sheet has closed. They go at the next start. */
const SHARED = { path: 'shared', directory: Directory.Cache }
const sharedAs = (fileName: string) => `${SHARED.path}/${fileName}`

/** Deletes all that was handed to other apps. */
export async function forgetSharedFiles(): Promise<void> {
  if (!isNative()) return
  await quietly(() => Filesystem.rmdir({ ...SHARED, recursive: true }))
  await quietly(deleteEarlierFiles)
}

/** Earlier versions laid them beside the folders of the cache. */
async function deleteEarlierFiles() {
  const { files } = await Filesystem.readdir({ path: '', directory: SHARED.directory })
  for (const { name } of files) {
    if (!/\.(jpg|pdf|mp4)$/.test(name)) continue
    await quietly(() => Filesystem.deleteFile({ path: name, directory: SHARED.directory }))
  }
}

async function copyToCache(path: string, fileName: string): Promise<string | undefined> {
  try {
    const from = path.startsWith('file://') ? path : `file://${path}`
    await quietly(() => Filesystem.mkdir({ ...SHARED, recursive: true }))
    return (await Filesystem.copy({ from, to: sharedAs(fileName), toDirectory: SHARED.directory })).uri
  } catch {
    return undefined
  }
}

const writeFile = async (blob: Blob, fileName: string): Promise<string> => {
  const data = await toBase64(blob)
  const file = { path: sharedAs(fileName), directory: SHARED.directory, data, recursive: true }
  return (await writeInTime(Filesystem.writeFile(file))).uri
}

/** A write that gives no sign of life fails while somebody waits for it; in the background it may take its time. */
function writeInTime<Result>(write: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      if (!document.hidden) reject(new Error('запись файла: нет ответа'))
    }, WRITE_LIMIT_MS)
    write.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

/**
 * Collects a stream into a file; on the shell it never stands in memory as a whole.
 * `share` resolves false when the user closed the share sheet.
 */
export async function fileFromChunks(
  pieces: AsyncIterable<Uint8Array<ArrayBuffer>>,
  fileName: string,
  type: string,
): Promise<{ share: (text?: string) => Promise<boolean> }> {
  let waiting: Uint8Array<ArrayBuffer>[] = []
  if (!isNative()) {
    for await (const piece of pieces) waiting.push(piece)
    const blob = new Blob(waiting, { type })
    return { share: (text) => saveOrShare(blob, fileName, text) }
  }

  let uri: string | undefined
  const flush = async () => {
    const blob = new Blob(waiting)
    waiting = []
    if (uri === undefined) {
      uri = await writeFile(blob, fileName)
      return
    }
    const data = await toBase64(blob)
    const file = { path: sharedAs(fileName), directory: SHARED.directory, data }
    await writeInTime(Filesystem.appendFile(file))
  }
  let waitingBytes = 0
  for await (const piece of pieces) {
    waiting.push(piece)
    waitingBytes += piece.byteLength
    if (waitingBytes < SLICE_BYTES) continue
    await flush()
    waitingBytes = 0
  }
  if (uri === undefined || waiting.length > 0) await flush()
  const files = uri === undefined ? [] : [uri]
  return { share: (text) => unlessCancelled(() => Share.share({ files, ...(text && { text }) })) }
}

export async function toBase64(blob: Blob): Promise<string> {
  const bytes = new Uint8Array(await blob.arrayBuffer())
  let text = ''
  for (let start = 0; start < bytes.length; start += TEXT_SLICE) {
    text += String.fromCharCode(...bytes.subarray(start, start + TEXT_SLICE))
  }
  return btoa(text)
}

export function fromBase64(base64: string, type: string): Blob {
  const text = atob(base64)
  const bytes = new Uint8Array(text.length)
  for (let index = 0; index < text.length; index++) bytes[index] = text.charCodeAt(index)
  return new Blob([bytes], { type })
}
