import { APP_FLAVOUR, clientId, deviceLine, installId } from '../platform/app'
import { deviceKey, deviceRegion, deviceTimeZone } from '../platform/device'
import { adsAttributionJson } from '../reports/ads'
import { currentLang } from '../text/catalogue'
import { mediaHost } from './hosts'

/** Who asks, from where and in which language. What the caller gives counts more. */
export function apiHeaders(token: string | null, init: RequestInit): Headers {
  const own: [string, string | null | undefined][] = [
    ['Content-Type', init.body ? 'application/json' : undefined],
    ['Authorization', token && `Bearer ${token}`],
    ['Accept-Language', currentLang],
    ['X-Client', clientId()],
    ['X-App', APP_FLAVOUR],
    ['X-Time-Zone', deviceTimeZone()],
    ['X-Region', deviceRegion()],
    ['X-Device', deviceLine()],
    ['X-Install', installId()],
    ['X-Media', mediaHost()],
    ['X-Device-Key', deviceKey()],
    ['X-Ad', adsAttributionJson()],
  ]
  const headers = new Headers()
  for (const [name, value] of own) if (value) headers.set(name, value)
  new Headers(init.headers).forEach((value, name) => {
    // An empty value leaves the header out, as the restore of a device does with the session.
    if (value) headers.set(name, value)
    else headers.delete(name)
  })
  return headers
}
