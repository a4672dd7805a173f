/*
 * On iOS, asks the service which advertisement led to an install and keeps the answer under
 * `ADS_KEY`. A stored answer of any kind ends the search, so each run first looks there. The day
 * of the first opening is noted once and limits how long the search goes on. A fresh answer is
 * stored first and then read back to be attached to the signed-in account.
 */
import { clientId, platform } from '../platform/app'
import { quietly } from '../platform/jobs'
import { localDayKey } from '../platform/localDay'
import { reviewPlugin } from '../platform/native/review'
import { WEEK_MS } from '../platform/spans'
import { apiBase } from '../request/hosts'
import { getToken, LOCAL_TOKEN } from '../session/token'
import { ADS_KEY, adsAttributionJson } from './ads'

const FIRST_OPEN = 'nuvika.firstOpen'
const PREDATES = 'old'
const LATEST_MS = WEEK_MS

/** Any of these tells that the app was here before it asked where families come from. */
const EARLIER_TRACES = [
  'nuvika.splashSeen',
  'nuvika.mode',
  'nuvika:token',
  'stories.dailyDay',
  'stories.welDone',
  'st.finishedStories',
]

/** Finds out, in the first days of an install on iOS, which advertisement led to it. Never fails. */
export async function firstOpenAdsAttribution(now = new Date()): Promise<void> {
  if (platform() === 'ios') await quietly(() => attribute(now))
}

async function attribute(now: Date) {
  if (localStorage.getItem(ADS_KEY) !== null) return
  const firstDay = localStorage.getItem(FIRST_OPEN) ?? noteFirstOpen(now)
  // `PREDATES` starts with no digit, so an install that was here before stops at this check on
  // each run and never reaches the service.
  if (!/^\d/.test(firstDay)) return
  // `Date.parse` reads a bare day as midnight UTC, so the time limit runs from the start of that
  // day and not from the hour of the first opening.
  if (now.getTime() - Date.parse(firstDay) > LATEST_MS) {
    giveUp()
    return
  }
  const { token } = await reviewPlugin.adToken()
  const answer = await fetch(`${apiBase()}/api/ads/attribution?client=${encodeURIComponent(clientId())}`, {
    method: 'POST',
    headers: { 'Content-Type': 'text/plain' },
    body: token,
  })
  // Only a 400 closes the search here. After a 503, for example, nothing is stored, and the next
  // run asks again.
  if (answer.status === 400) giveUp()
  if (answer.status !== 200) return
  const found: unknown = await answer.json()
  localStorage.setItem(ADS_KEY, JSON.stringify(found))
  await attachToAccount()
}

function noteFirstOpen(now: Date): string {
  const isOld = EARLIER_TRACES.some((key) => localStorage.getItem(key) !== null)
  const day = isOld ? PREDATES : localDayKey(now)
  localStorage.setItem(FIRST_OPEN, day)
  return day
}

/** An empty answer ends the search for good. */
const giveUp = () => localStorage.setItem(ADS_KEY, '{}')

async function attachToAccount() {
  const token = getToken()
  const campaign = adsAttributionJson()
  if (!token || token === LOCAL_TOKEN || !campaign) return
  await fetch(`${apiBase()}/api/ads/attach`, {
    method: 'POST',
    keepalive: true,
    headers: { Authorization: `Bearer ${token}`, 'X-Ad': campaign },
  })
}
