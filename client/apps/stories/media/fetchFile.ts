import { apiUrl } from '../../../core/request/api'
import { ApiError, NetError } from '../../../core/request/errors'

type Options = { timeoutMs?: number; signal?: AbortSignal; token?: string | null }

/** Fetches a whole file from the service itself. Ends in the file, an `ApiError` or a `NetError`. */
export async function fetchFile(path: string, { timeoutMs, signal, token }: Options): Promise<Blob> {
  const attempt = new AbortController()
  const stop = () => attempt.abort()
  const timer = timeoutMs === undefined ? undefined : setTimeout(stop, timeoutMs)
  if (signal?.aborted) stop()
  signal?.addEventListener('abort', stop, { once: true })
  try {
    const response = await fetch(apiUrl(path), {
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      signal: attempt.signal,
    })
    if (!response.ok) throw new ApiError(response.status, '', true)
    return await response.blob()
  } catch (error) {
    if (error instanceof ApiError) throw error
    // Whatever breaks a request off, a time limit or the platform, comes as this kind of error.
    throw new NetError(error instanceof DOMException)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', stop)
  }
}
