/*
 * Exchanges messages with the update service: askRelease describes this device and turns the reply
 * into an offer, a reset or neither, while sendHit and reportTest tell what became of a release. A
 * joined test, kept in memory.ts, is added to the question, and hits already sent are remembered
 * there too.
 */
import { APP_FLAVOUR, installStoreLabel, platform } from '../../../core/platform/app'
import { detectCountry } from '../../../core/platform/country'
import { flagBucket } from '../../../core/platform/flagUpdates'
import { inTime, quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { Updater } from '../../../core/platform/native/updater'
import { recordOf, stringsOf } from '../../../core/platform/outside'
import { apiBase } from '../../../core/request/hosts'
import { authorizationOf, getToken } from '../../../core/session/token'
import { currentLang } from '../../../core/text/catalogue'
import { joinedTest, sentHits } from './memory'

/** A release that this device should run. */
export type Offer = {
  id: string
  url: string
  checksum: string
  sessionKey: string
  manifest?: string
  cdns: string[]
  urgent: boolean
  storageVersion?: number
}

/** What the service wants of this device; neither means that all is well. */
export type ReleaseAnswer = { offer?: Offer; reset?: boolean }

/**
 * ota.ts compares this for equality, so after a change, bundles marked with the old number are
 * refused on phones that have their own store.
 */
export const STORAGE_VERSION = 1

/** Asks which release to run; no answer when the service, or the phone, takes longer than this. */
export function askRelease(
  running: string,
  announcesStorage: boolean,
  timeoutMs: number,
): Promise<ReleaseAnswer | undefined> {
  const answer = quietly(async () => {
    const [{ build }, { deviceId }, store] = await Promise.all([
      AppPlugin.getInfo(),
      Updater.getDeviceId(),
      installStoreLabel(),
    ])
    const query = new URLSearchParams({
      platform: platform(),
      build,
      bundle: running,
      store,
      lang: currentLang,
      country: detectCountry() ?? '',
      bucket: String(flagBucket(deviceId)),
      app: APP_FLAVOUR,
      delta: '1',
    })
    if (announcesStorage) query.set('storageVersion', String(STORAGE_VERSION))
    const test = joinedTest.get()
    if (test) query.set('try', test)
    const response = await fetch(`${apiBase()}/api/ota?${query}`, {
      headers: { 'X-App': APP_FLAVOUR, ...authorizationOf(getToken()) },
      signal: AbortSignal.timeout(timeoutMs),
    })
    // An error status gives undefined, which leaves everything as it is. An empty answer is
    // different: it makes ota.ts drop a waiting download and end a joined test that is not
    // running.
    return response.ok ? readAnswer(await response.json()) : undefined
  })
  // The signal above limits only the fetch, and its time starts after the phone has answered. This
  // limit spans both, so a plugin call that hangs cannot hold up the start for longer than
  // timeoutMs.
  return inTime(answer, timeoutMs, undefined)
}

function readAnswer(value: unknown): ReleaseAnswer {
  const answer = recordOf(value)
  // The presence of the key decides, not its value, and it wins over an offer in the same reply.
  if ('reset' in answer) return { reset: true }
  const { id, url, checksum, sessionKey, manifest, cdns, urgent, storageVersion } = answer
  const isComplete = [id, url, checksum, sessionKey].every((part) => typeof part === 'string' && part !== '')
  // One missing or empty part makes the whole offer count as none, yet this is still an answer and
  // not undefined.
  if (!isComplete) return {}
  return {
    offer: {
      id: String(id),
      url: String(url),
      checksum: String(checksum),
      sessionKey: String(sessionKey),
      manifest: typeof manifest === 'string' ? manifest : undefined,
      cdns: stringsOf(cdns),
      urgent: urgent === true,
      storageVersion: typeof storageVersion === 'number' ? storageVersion : undefined,
    },
  }
}

type HitEvent = 'download' | 'apply' | 'fail' | 'reset'

/** Counts what happened to a release on this device, once. */
export function sendHit(release: string, event: HitEvent) {
  const hit = `${release}:${event}`
  if (sentHits.has(hit)) return
  // Noted before the request goes out, so a hit that fails to arrive is not repeated. The request
  // is marked keepalive because a switch may replace the page right after it.
  sentHits.add(hit)
  void quietly(() =>
    fetch(`${apiBase()}/api/ota/hit`, {
      method: 'POST',
      body: JSON.stringify({ id: release, event }),
      keepalive: true,
    }),
  )
}

type TestState = 'accepted' | 'downloaded' | 'applied' | 'failed' | 'left'
const TEST_TIMEOUT_MS = 5_000

/** Tells the service how a tester's release is doing. */
export async function reportTest(release: string, state: TestState, timeoutMs = TEST_TIMEOUT_MS) {
  // Without a token nothing is reported.
  const authorization = authorizationOf(getToken())
  if (!authorization) return
  await quietly(() =>
    fetch(`${apiBase()}/api/ota/test`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...authorization },
      body: JSON.stringify({ id: release, state }),
      signal: AbortSignal.timeout(timeoutMs),
    }),
  )
}
