/** Small reports that may finish after the page was closed; none of them ever disturbs a reader. */

import { isAutomated } from '../../../core/platform/app'
import { funnelChannel } from '../../../core/reports/funnel'
import { postReport } from '../../../core/request/beacon'
import { getToken } from '../../../core/session/token'

/** Pages that show a story to somebody outside the family. */
const SILENT_PAGES = ['preview', 'share', 'voice']

export function telemetryOff(): boolean {
  const query = new URLSearchParams(location.search)
  return SILENT_PAGES.some((page) => query.has(page)) || isAutomated()
}

/** Posts to a path that begins with `/api`, on the next host if this one fails; answers whether any answer came. */
export async function postBeacon(path: string, body: unknown, withBearer = false): Promise<boolean> {
  const token = withBearer ? getToken() : null
  return postReport(path, {
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    body: JSON.stringify(body),
  })
}

/** The channel the app was installed by, or none where nothing is to be posted. */
export async function reportingChannel(): Promise<string | undefined> {
  const channel = await funnelChannel()
  return channel === 'testflight' ? undefined : channel
}
