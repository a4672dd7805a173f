import { apiBase, otherHostUrl } from './hosts'

/**
 * Posts a small report that may finish after the page was closed, to the next host if this one can't be reached.
 * The path begins with `/api`. Answers whether any answer came.
 */
export async function postReport(path: string, init: RequestInit = {}): Promise<boolean> {
  const request = { ...init, method: 'POST', keepalive: true }
  const url = apiBase() + path
  if (await isAnswered(url, request)) return true
  const other = otherHostUrl(url)
  return other !== undefined && isAnswered(other, request)
}

async function isAnswered(url: string, request: RequestInit): Promise<boolean> {
  try {
    await fetch(url, request)
    return true
  } catch {
    return false
  }
}
