/** A service with the diary of a family, and the page of a phone without screens that keeps a copy of it. */

import { MINUTE_MS } from '../../client/core/platform/spans'
import { listen } from '../../service/mount'
import { createService } from '../../service/service'
import { bundle } from '../bundle'

const HOURLY = [
  ['diapers', { kind: 'wet' }],
  ['feedings', { kind: 'bottle', amountMl: 120, milk: 'formula' }],
  ['marks', { kind: 'bath', durationMs: 600_000 }],
] as const

/** So many entries were written until now, one each hour. */
export async function openHome(entries: number) {
  const { familyApp, respond } = createService()
  const { id, token } = familyApp.openAccount()
  const [child] = familyApp.childrenOf(id)
  const diary = familyApp.diary(id)
  for (let index = 0; index < entries; index++) {
    const [kind, fields] = HOURLY[index % HOURLY.length] ?? HOURLY[0]
    const at = new Date(Date.now() - (entries - index) * 60 * MINUTE_MS).toISOString()
    diary.put(kind, { id: crypto.randomUUID(), babyId: child?.id ?? '', at, createdAt: at, ...fields }, id)
  }
  return { ...(await listen({ respond })), token, script: await bundle('diary/family') }
}
