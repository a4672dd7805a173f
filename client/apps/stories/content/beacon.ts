/** Small reports that may finish after the page was closed; none of them ever disturbs a reader. */

import { isAutomated } from '../../../core/platform/app'
import { funnelChannel } from '../../../core/reports/funnel'
import { apiBase, nextHostUrl } from '../../../core/request/hosts'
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
  const request: RequestInit = {
    method: 'POST',
    keepalive: true,
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    body: JSON.stringify(body),
  }
  const url = apiBase() + path
  if (await isAnswered(url, request)) return true
  const next = nextHostUrl(url)
  return next ? isAnswered(next, request) : false
}

async function isAnswered(url: string, request: RequestInit) {
  try {
    await fetch(url, request)
    return true
  } catch {
    return false
  }
}

/** The channel the app was installed by, or none where nothing is to be posted. */
export async function reportingChannel(): Promise<string | undefined> {
  const channel = await funnelChannel()
  return channel === 'testflight' ? undefined : channel
}
