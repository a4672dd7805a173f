/** A file as an object database keeps it: itself, or the `data:` address that holds it. */
export type KeptFile = Blob | string

let areFilesRefused = false

/**
 * Keeps a file in an object database. Safari's private windows take no files there, but texts: `keep` is then called
 * again, with the file as one.
 */
export async function keepFile<Answer>(
  file: Blob,
  keep: (kept: KeptFile) => Promise<Answer>,
): Promise<Answer> {
  if (!areFilesRefused) {
    try {
      return await keep(file)
    } catch (error) {
      // Safari gives no other reason.
      if (!(error instanceof DOMException) || error.name !== 'UnknownError') throw error
      areFilesRefused = true
    }
  }
  return keep(await addressWith(file))
}

/** The file that was kept. */
export function fileOf(kept: KeptFile): Blob {
  if (typeof kept !== 'string') return kept
  const [head = '', base64 = ''] = kept.split(',')
  const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))
  return new Blob([bytes], { type: head.replace(/^data:|;base64$/g, '') })
}

function addressWith(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}
