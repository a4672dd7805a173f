/*
 * Derives the widget's start and wake calls from a write's method, path and JSON body; nothing
 * waits for them.
 */
import { parseJson, recordOf } from '../platform/outside'
import { notifySleepStartSaved, notifySleepWakeSaved } from '../platform/widget'

const SLEEP = /^\/sleeps\/([0-9a-f-]{36})(\?|$)/i

/** Tells the home-screen widget about a sleep that the service has heard of. */
export function tellWidget(method: string, path: string, body: BodyInit | null | undefined): void {
  if (!path.startsWith('/sleeps')) return
  const { id: newId, endedAt } = recordOf(typeof body === 'string' ? parseJson(body) : undefined)
  const hasEnded = typeof endedAt === 'string'
  const [, changedId] = SLEEP.exec(path) ?? []
  // Deleting a sleep counts as waking, while a PATCH with `endedAt: null` reports nothing.
  if (changedId && (method === 'DELETE' || (method === 'PATCH' && hasEnded)))
    void notifySleepWakeSaved(changedId)

  // A POST that carries an end reports the start first, then the wake.
  if (method !== 'POST' || !/^\/sleeps(\?|$)/.test(path) || typeof newId !== 'string') return
  void notifySleepStartSaved(newId)
  if (hasEnded) void notifySleepWakeSaved(newId)
}
