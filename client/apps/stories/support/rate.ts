/** Where a family can say in public what it thinks of the app. */

import { APP_STORE_LINKS } from '../../../../shared/site/site'
import { appStore, storeLink } from '../../../core/platform/app'
import { safeSet } from '../../../core/platform/storage'
import { funnelEvent } from '../../../core/reports/funnel'
import { reviewKey } from '../../../core/reports/review'

/** This app's page in the store that it came from, with the form for a review; none in a browser. */
export const storeRateLink = () => storeLink(appStore(), APP_STORE_LINKS)

/** Whoever goes there by themselves isn't asked for a review any time soon. */
export function noteRateTap(now = Date.now()) {
  safeSet(reviewKey(), String(now))
  funnelEvent('st-rate-tap')
}
