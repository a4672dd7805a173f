import { safeGet, safeSet } from '../../../core/platform/storage'
import { postBeacon, reportingChannel, telemetryOff } from './beacon'

const SENT_KEY = 'stories.langDemandDay'

/** Tells the service once a day which language a family wanted and which one it got. */
export async function reportLangDemand(
  deviceLang: string,
  servedLang: string,
  fallback: boolean,
  now = new Date(),
): Promise<void> {
  if (telemetryOff()) return
  const key = `${now.toISOString().slice(0, 10)}:${deviceLang}:${servedLang}`
  if (safeGet(SENT_KEY) === key) return
  // Kept before it is sent, so that a second library load finds it.
  safeSet(SENT_KEY, key)
  const client = await reportingChannel()
  if (client === undefined) return
  const isSent = await postBeacon('/api/stories/lang-demand', { deviceLang, servedLang, client, fallback })
  if (!isSent && safeGet(SENT_KEY) === key) safeSet(SENT_KEY, '')
}
