import { quietly } from '../../../core/platform/jobs'
import { ApiError, NetError } from '../../../core/request/errors'
import { apiUrl } from '../../../core/request/hosts'

type Options = { timeoutMs?: number; signal?: AbortSignal; token?: string | null }

/** Fetches a whole file from the service itself. Ends in the file, an `ApiError` or a `NetError`. */
export async function fetchFile(path: string, { timeoutMs, signal, token }: Options): Promise<Blob> {
  const attempt = new AbortController()
  const stop = () => attempt.abort()
  const timer = timeoutMs === undefined ? undefined : setTimeout(stop, timeoutMs)
  if (signal?.aborted) stop()
  signal?.addEventListener('abort', stop, { once: true })
  try {
    return await (await request(path, token, attempt.signal)).blob()
  } catch (error) {
    throw failureOf(error)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', stop)
  }
}

/** The same piece by piece, for a file that is too long to stand in memory as a whole. */
export async function* fetchPieces(path: string, token?: string | null, signal?: AbortSignal) {
  try {
    yield* piecesOf(await request(path, token, signal))
  } catch (error) {
    throw failureOf(error)
  }
}

/** What an answer brings, as it comes. Not every engine can loop over the stream itself. */
export async function* piecesOf(answer: Response) {
  const pieces = answer.body?.getReader()
  try {
    for (;;) {
      const next = await pieces?.read()
      if (!next?.value) return
      yield next.value
    }
  } finally {
    void quietly(() => pieces?.cancel())
  }
}

async function request(path: string, token?: string | null, signal?: AbortSignal) {
  const response = await fetch(apiUrl(path), {
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    signal,
  })
  if (!response.ok) throw new ApiError(response.status, '', true)
  return response
}

/** Whatever breaks a request off, a time limit or the platform, comes as a `DOMException`. */
const failureOf = (error: unknown) =>
  error instanceof ApiError ? error : new NetError(error instanceof DOMException)
