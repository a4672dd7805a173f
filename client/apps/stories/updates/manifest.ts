/** One file of a release, as the updater takes it. */
export type ReleaseFile = { file_name: string; file_hash: string; download_url: string }

/** The DER beginning of a public key record for an RSA key of 2048 bits. */
const KEY_HEADER = [48, 130, 1, 34, 48, 13, 6, 9, 42, 134, 72, 134, 247, 13, 1, 1, 1, 5, 0, 3, 130, 1, 15, 0]
const ALGORITHM = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }

/** Reads a release's signed file list; every file lies beside the list, under its number. */
export async function fetchFileList(
  listUrl: string,
  publicKey: string,
  init: RequestInit,
): Promise<ReleaseFile[]> {
  const response = await fetch(listUrl, init)
  if (!response.ok) throw new Error(`список файлов ${response.status}`)
  const { files, sig }: { files?: unknown; sig?: unknown } = (await response.json()) ?? {}
  if (!isFileList(files) || typeof sig !== 'string' || !(await isSigned(files, sig, publicKey))) {
    throw new Error('подпись списка файлов не сошлась')
  }
  return files.map(([name, hash], number) => ({
    file_name: name,
    file_hash: hash,
    download_url: fileUrl(listUrl, number),
  }))
}

function fileUrl(listUrl: string, number: number): string {
  const url = new URL(listUrl)
  url.pathname = url.pathname.replace(/[^/]*$/, String(number))
  url.search = ''
  return url.href
}

type FileList = [name: string, hash: string][]

function isFileList(value: unknown): value is FileList {
  return (
    Array.isArray(value) &&
    value.every((file) => Array.isArray(file) && typeof file[0] === 'string' && typeof file[1] === 'string')
  )
}

/** The signature covers the compact JSON text of the list; whatever fails here counts as not signed. */
async function isSigned(files: FileList, signature: string, publicKey: string): Promise<boolean> {
  try {
    const body = publicKey.replace(/-----[^-]+-----|\s/g, '')
    const record = Uint8Array.from([...KEY_HEADER, ...bytesOf(atob(body))])
    const key = await crypto.subtle.importKey('spki', record, ALGORITHM, false, ['verify'])
    const signed = Uint8Array.from(signature.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16))
    return await crypto.subtle.verify(ALGORITHM, key, signed, new TextEncoder().encode(JSON.stringify(files)))
  } catch {
    return false
  }
}

const bytesOf = (binary: string) => Array.from(binary, (character) => character.charCodeAt(0))
