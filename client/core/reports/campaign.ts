/*
 * Reads the campaign marks from the page's address, cleans them and remembers them in
 * `sessionStorage`, so that later pages without marks still know them. The service's record and
 * the query suffix are both derived from that one result. On native platforms there is no
 * campaign, and both come out empty.
 */
import { isNative } from '../platform/app'
import { parseJson, recordOf } from '../platform/outside'

const STORED = 'pemra.utm'

const CAMPAIGN_KEYS = [
  'utm_source',
  'utm_medium',
  'utm_campaign',
  'utm_term',
  'utm_content',
  'gclid',
  'yclid',
  'fbclid',
  'ref',
] as const

type CampaignKey = (typeof CAMPAIGN_KEYS)[number]
export type Campaign = Partial<Record<CampaignKey, string>>

const COLLECTED_MAX = 192
const VALUE_MAX = 160
const FIELD_MAX = 80
const CLICK_MAX = 140

/** The campaign whose link opened this page, remembered for the browser session. Never fails. */
export function captureCampaign(): Campaign | undefined {
  if (isNative()) return undefined
  try {
    const query = new URLSearchParams(location.search)
    const fromAddress = collect((key) => query.get(key))
    if (fromAddress) {
      sessionStorage.setItem(STORED, JSON.stringify(fromAddress))
      return fromAddress
    }
    // Stored values go through `collect` again, because the storage may hold anything. A new
    // campaign in the address replaces the stored one whole; the two are never merged.
    const stored = recordOf(parseJson(sessionStorage.getItem(STORED)))
    return collect((key) => stored[key])
  } catch {
    return undefined
  }
}

function collect(read: (key: CampaignKey) => unknown): Campaign | undefined {
  // Empty values are dropped, and nothing left means undefined rather than `{}`. That is what lets
  // `captureCampaign` fall back to the stored campaign.
  const found = CAMPAIGN_KEYS.map((key) => [key, clean(read(key))] as const).filter(([, value]) => value)
  return found.length > 0 ? Object.fromEntries(found) : undefined
}

/** Addresses are typed by anyone: no control characters, and no novels. */
function clean(value: unknown): string {
  if (typeof value !== 'string') return ''
  const letters = [...value].filter((letter) => letter >= ' ' && letter !== '\x7f')
  // The first cut comes before the trim, the second after it. 40 spaces and 200 letters become 192
  // characters, then 152 letters. Spreading counts whole code points, so no surrogate pair is
  // split here.
  return [...letters.slice(0, COLLECTED_MAX).join('').trim()].slice(0, VALUE_MAX).join('')
}

type AttributionRecord = {
  source?: string
  medium?: string
  campaign?: string
  term?: string
  content?: string
  click?: string
}

/** Where a new family came from, as the service notes it. */
export function attributionRecord(): AttributionRecord | undefined {
  const campaign = captureCampaign()
  if (!campaign) return undefined
  const { gclid, yclid, fbclid } = campaign
  // Both chains test the click ids in the same order, so the network and the click always agree.
  // With only `gclid=abc` and `utm_medium=cpc`, the source is `gads`, the medium `cpc` and the
  // click `gclid:abc`.
  const network = (gclid && 'gads') || (yclid && 'ydirect') || (fbclid && 'fb')
  const click = (gclid && `gclid:${gclid}`) || (yclid && `yclid:${yclid}`) || (fbclid && `fbclid:${fbclid}`)
  const fields: [keyof AttributionRecord, string | undefined][] = [
    ['source', (campaign.utm_source || campaign.ref || network)?.slice(0, FIELD_MAX)],
    ['medium', campaign.utm_medium?.slice(0, FIELD_MAX)],
    ['campaign', campaign.utm_campaign?.slice(0, FIELD_MAX)],
    ['term', campaign.utm_term?.slice(0, FIELD_MAX)],
    ['content', campaign.utm_content?.slice(0, FIELD_MAX)],
    ['click', click?.slice(0, CLICK_MAX)],
  ]
  return Object.fromEntries(fields.filter(([, value]) => value))
}

/** The campaign as the end of an address that has a query already. */
export function campaignQuery(): string {
  const campaign = captureCampaign() ?? {}
  return CAMPAIGN_KEYS.filter((key) => campaign[key])
    .map((key) => `&${key}=${encodeURIComponent(campaign[key] ?? '')}`)
    .join('')
}
