import { notifySleepStartSaved, notifySleepWakeSaved } from '../platform/device'
import { quietly } from '../platform/jobs'

const SLEEP = /^\/sleeps\/([0-9a-f-]{36})(\?|$)/i

/** Tells the home-screen widget about a sleep that the service has heard of. */
export function tellWidget(method: string, path: string, body: BodyInit | null | undefined): void {
  if (!path.startsWith('/sleeps')) return
  void quietly(() => {
    const sleep: unknown = typeof body === 'string' ? JSON.parse(body) : undefined
    const read = (name: string): unknown =>
      typeof sleep === 'object' && sleep !== null ? Reflect.get(sleep, name) : undefined
    const hasEnded = typeof read('endedAt') === 'string'
    const [, changedId] = SLEEP.exec(path) ?? []
    if (changedId && (method === 'DELETE' || (method === 'PATCH' && hasEnded)))
      notifySleepWakeSaved(changedId)

    const newId = read('id')
    if (method !== 'POST' || !/^\/sleeps(\?|$)/.test(path) || typeof newId !== 'string') return
    notifySleepStartSaved(newId)
    if (hasEnded) notifySleepWakeSaved(newId)
  })
}
