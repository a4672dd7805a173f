import { localApply } from './localApply'
import type { WaitState } from './localWait'

/** Entries that are made under one path and kept under another. */
const KEPT_UNDER: Record<string, string | undefined> = { '/breast': '/feedings', '/stash/merge': '/stash' }

/** Takes a POST that the service refused out of the diary on this device. False when that failed. */
export async function undoLocalWrite(path: string, init: RequestInit): Promise<boolean> {
  if (init.method?.toUpperCase() !== 'POST' || typeof init.body !== 'string') return true
  const [base = '', query] = path.split('?')
  const withQuery = (other: string) => (query ? `${other}?${query}` : other)
  const body: { id?: unknown; restore?: unknown } = JSON.parse(init.body) ?? {}
  if (typeof body.id !== 'string') return true

  if (base === '/stash/unmerge' && Array.isArray(body.restore)) {
    const ids = body.restore.map((entry) => entry?.id).filter((id) => typeof id === 'string')
    if (ids.length < 2) return true
    return apply(withQuery('/stash/merge'), { method: 'POST', body: JSON.stringify({ id: body.id, ids }) })
  }
  const entry = `${KEPT_UNDER[base] ?? base}/${encodeURIComponent(body.id)}`
  return apply(withQuery(entry), { method: 'DELETE' })
}

async function apply(path: string, init: RequestInit): Promise<boolean> {
  const wait: WaitState = { timedOut: false }
  const answer = await localApply(path, init, wait)
  return !wait.timedOut && (!answer || answer.ok || answer.status === 404)
}
