/** The settings that a profile of the service doesn't know yet, because their writes still wait. */

import { mergeSyncedPrefs } from '../theme/prefKeys'
import { type Body, pathOf } from './items'
import { readQueue } from './queue'

export { keepQueuedBabies } from './queuedBabies'

/** A profile as the family left it, whatever the service has heard of that. */
export function overlayQueuedPatches<Profile extends object>(profile: Profile): Profile {
  const shown: Body = Object.fromEntries(Object.entries(profile))
  for (const { method, path, body } of readQueue()) {
    if (method === 'PATCH' && body) Object.assign(shown, changeOf(shown, pathOf(path), body))
  }
  return { ...profile, ...shown }
}

const PLAIN: Record<string, string | undefined> = {
  '/me/lang': 'lang',
  '/me/units': 'units',
  '/me/menu-off': 'menuOff',
  '/me/shelf': 'shelf',
}

function changeOf(profile: Body, path: string, body: Body): Body {
  const field = PLAIN[path]
  if (field) return field in body ? { [field]: body[field] } : {}
  if (path === '/me/home') return homeChange(body, '')
  if (path === '/me/home-wide') return homeChange(body, 'Wide')
  if (path === '/me/home-auto') {
    return {
      ...('home' in body && !profile.home && { homeAuto: body.home }),
      ...('wide' in body && !profile.homeWide && { homeAutoWide: body.wide }),
    }
  }
  if (path === '/me/prefs' && body.prefs) {
    return { prefs: mergeSyncedPrefs(Object(profile.prefs), Object(body.prefs)) }
  }
  const [, babyId] = /^\/babies\/([^/]+)$/.exec(path) ?? []
  if (!babyId || !Array.isArray(profile.babies)) return {}
  return { babies: profile.babies.map((baby) => (Object(baby).id === babyId ? { ...baby, ...body } : baby)) }
}

/** The family diary's first screen, on a phone or on a wide display. */
export function homeChange(body: Body, display: '' | 'Wide'): Body {
  if (!('home' in body)) return {}
  const isChosen = Array.isArray(body.home) ? body.home.length > 0 : !!body.home
  return {
    [`home${display}`]: body.home,
    ...(isChosen && { [`homeAuto${display}`]: null }),
    ...('mine' in body && { [`homeMine${display}`]: body.mine }),
    ...('preset' in body && { [`homePreset${display}`]: body.preset }),
  }
}
