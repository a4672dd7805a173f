import { platform } from '../platform/app'
import { quietly } from '../platform/jobs'
import { parseJson, recordOf } from '../platform/outside'
import { safeGet, safeHas, safeSet } from '../platform/storage'
import { apiBase } from '../request/hosts'

export const ADS_KEY = 'nuvika.ads'
const FIELDS = ['campaign', 'adGroup', 'keyword', 'country', 'ad'] as const

type AdsAttribution = Partial<Record<(typeof FIELDS)[number], unknown>>

/** The campaign that led to this install, when there was one. */
export function adsAttribution(): AdsAttribution | undefined {
  const stored = recordOf(parseJson(safeGet(ADS_KEY)))
  return stored.attribution ? Object.fromEntries(FIELDS.map((name) => [name, stored[name]])) : undefined
}

/** The campaign as a header carries it. A header holds no letters beyond Latin; JSON has a way to write them. */
export function adsAttributionJson(): string | undefined {
  const attribution = adsAttribution()
  return (
    attribution &&
    JSON.stringify(attribution).replace(
      /[^\x20-\x7e]/g,
      (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
    )
  )
}

/** Tells the campaign, once ever, that an install came this far (iOS). */
export function adsEvent(event: string): void {
  const attribution = campaignOnIos()
  const marker = `nuvika.adEv.${event}`
  if (!attribution || safeHas(marker) || !safeSet(marker, '1')) return
  send('event', { ...attribution, event })
}

/** Tells the campaign that the app asked for a review (iOS). */
export function adsReviewAsk(): void {
  const attribution = campaignOnIos()
  if (attribution) send('review-ask', attribution)
}

const campaignOnIos = () => (platform() === 'ios' ? adsAttribution() : undefined)

function send(what: string, body: AdsAttribution & { event?: string }) {
  void quietly(() =>
    fetch(`${apiBase()}/api/ads/${what}`, {
      method: 'POST',
      keepalive: true,
      headers: { 'Content-Type': 'text/plain' },
      body: JSON.stringify(body),
    }),
  )
}
