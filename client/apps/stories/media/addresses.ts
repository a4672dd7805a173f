/** Where the pictures, clips and voices of stories come from. */

import { localDayKey } from '../../../core/platform/localDay'
import { apiUrl } from '../../../core/request/hosts'
import { mediaUrl } from './cdn'

/** What one art id is drawn as; a key of the copies on this device ends in the variant's suffix. */
const VARIANTS = {
  still: { suffix: '', query: '' },
  hd: { suffix: ':hd', query: '?hd=1' },
  wide: { suffix: ':wide', query: '?wide=1' },
  anim: { suffix: ':anim', query: '?anim=1' },
  animHd: { suffix: ':animHd', query: '?anim=hd' },
  animWide: { suffix: ':animWide', query: '?anim=wide' },
} as const
export type ArtVariant = keyof typeof VARIANTS
const VARIANT_NAMES: readonly ArtVariant[] = ['still', 'hd', 'wide', 'anim', 'animHd', 'animWide']

export const artKey = (art: string, variant: ArtVariant = 'still') => art + VARIANTS[variant].suffix

export const artPath = (art: string, variant: ArtVariant = 'still') =>
  `/stories/art/${encodeURIComponent(art)}${VARIANTS[variant].query}`

/** The sounds of a story, by the keys of their copies, too. */
export const sfxKey = (id: string) => `sfx:${id}`
export const sfxPath = (id: string) => `/stories/sfx/${encodeURIComponent(id)}`

/** The path of the picture or clip that a key stands for. */
export function artPathOfKey(key: string): string {
  const variant = VARIANT_NAMES.find((name) => name !== 'still' && key.endsWith(VARIANTS[name].suffix))
  return variant ? artPath(key.slice(0, -VARIANTS[variant].suffix.length), variant) : artPath(key)
}

const OTHER_SIZE = { '': ':hd', ':hd': '', ':anim': ':animHd', ':animHd': ':anim' } as const
const SIZED_KEY = /^([^:]+)(|:hd|:anim|:animHd)$/

/** The key of the same picture or clip in its other size. */
export function otherSizeKey(key: string): string | undefined {
  const [, art, suffix] = SIZED_KEY.exec(key) ?? []
  const isSize = (text?: string): text is keyof typeof OTHER_SIZE =>
    text !== undefined && Object.hasOwn(OTHER_SIZE, text)
  return art && isSize(suffix) ? art + OTHER_SIZE[suffix] : undefined
}

/** Copies that the page itself holds, by key; they win over any address on the network. */
export const localArtUrls: Record<string, string> = {}

let isLocalOnly = false
/** While it is on, only what `localArtUrls` holds is shown. */
export const setLocalArtOnly = (isOn: boolean) => {
  isLocalOnly = isOn
}
export const isLocalArtOnly = () => isLocalOnly

export const hasLocalArt = (art: string, variant: ArtVariant) =>
  Object.hasOwn(localArtUrls, artKey(art, variant))

/** A family's own pictures come straight from the service, all others from the chosen media host. */
export function artUrl(
  art: string,
  variant: ArtVariant = 'still',
  isDirect = false,
  triedBases: readonly string[] = [],
): string {
  const key = artKey(art, variant)
  const local = Object.hasOwn(localArtUrls, key) ? localArtUrls[key] : undefined
  if (local) return local
  const path = artPath(art, variant)
  return isDirect ? apiUrl(path) : mediaUrl(path, triedBases)
}

export const audioFilePath = (audioId: string) =>
  `/stories/audio/${encodeURIComponent(audioId)}/file?day=${localDayKey()}`
