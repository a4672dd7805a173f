import { readdir, readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'

const DATA = join(import.meta.dirname, 'data')
const ASSETS = join(import.meta.dirname, '..', 'assets')
const PUBLIC = join(import.meta.dirname, '..', 'public')

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.m4a': 'audio/mp4',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

/** Ids come from outside: only plain names may become file names. */
const PLAIN_NAME = /^[\w-]+(\.[\w-]+)*$/

export const typeOf = (name: string) => TYPES[extname(name)] ?? 'application/octet-stream'

/** A file of the sample library, or of the app's own pictures; nothing when there is none of that name. */
export const libraryFile = (folder: string, name: string) => readPlain(join(DATA, folder), name)
export const publicFile = (folder: string, name: string) => readPlain(join(PUBLIC, folder), name)
export const assetFile = (folder: string, name: string) => readPlain(join(ASSETS, folder), name)

const folders = new Map<string, Promise<ReadonlySet<string>>>()

/** The names of the files in a folder of the sample library. */
export function namesIn(folder: string) {
  const known = folders.get(folder) ?? readdir(join(DATA, folder)).then((names) => new Set(names))
  folders.set(folder, known)
  return known
}

async function readPlain(folder: string, name: string) {
  return PLAIN_NAME.test(name) ? readIfThere(join(folder, name)) : undefined
}

export async function readIfThere(path: string): Promise<Uint8Array<ArrayBuffer> | undefined> {
  try {
    return new Uint8Array(await readFile(path))
  } catch {
    return undefined
  }
}

/** Answers with a file, or with the part of it that a `Range` asks for: players need this to jump. */
export function sendFile(
  request: Request,
  bytes: Uint8Array<ArrayBuffer>,
  type: string,
  caching = 'no-store',
) {
  const headers = { 'Content-Type': type, 'Cache-Control': caching, 'Accept-Ranges': 'bytes' }
  const range = rangeOf(request.headers.get('Range'), bytes.length)
  if (!range) return new Response(bytes, { headers: { ...headers, 'Content-Length': `${bytes.length}` } })
  if (range === 'outside') {
    return new Response(null, {
      status: 416,
      headers: { ...headers, 'Content-Range': `bytes */${bytes.length}` },
    })
  }
  const [from, to] = range
  return new Response(bytes.slice(from, to + 1), {
    status: 206,
    headers: {
      ...headers,
      'Content-Length': `${to + 1 - from}`,
      'Content-Range': `bytes ${from}-${to}/${bytes.length}`,
    },
  })
}

/** First and last byte asked for; nothing for a request without one range that can be understood. */
function rangeOf(header: string | null, length: number): [number, number] | 'outside' | undefined {
  const [, first, last] = header?.match(/^bytes=(\d*)-(\d*)$/) ?? []
  if (!first && !last) return undefined
  const from = first ? Number(first) : Math.max(0, length - Number(last))
  const to = first && last ? Math.min(Number(last), length - 1) : length - 1
  return from > to || from >= length ? 'outside' : [from, to]
}
