/** Which sleep sounds there are: those that come with the app, those of the shelf, and a family's own. */

export const BUILTIN_SOUNDS = [
  'white',
  'pink',
  'brown',
  'womb',
  'aircon',
  'vacuum',
  'car',
  'train',
  'fire',
  'birds',
  'stream',
  'waves',
  'drops',
  'rain',
  'lullaby',
  'twinkle',
] as const
export type BuiltinSound = (typeof BUILTIN_SOUNDS)[number]

/** In the order of the shelf. */
export const SOUND_CATEGORIES = ['noise', 'home', 'nature', 'lullaby', 'parents', 'own'] as const
export type SoundCategory = (typeof SOUND_CATEGORIES)[number]

export const BUILTIN_SOUND_CATEGORY: Record<BuiltinSound, SoundCategory> = {
  white: 'noise',
  pink: 'noise',
  brown: 'noise',
  womb: 'noise',
  aircon: 'home',
  vacuum: 'home',
  car: 'home',
  train: 'home',
  fire: 'nature',
  birds: 'nature',
  stream: 'nature',
  waves: 'nature',
  drops: 'nature',
  rain: 'nature',
  lullaby: 'lullaby',
  twinkle: 'lullaby',
}

/** What a sound of a family's own may be. */
export const OWN_SOUND_LIMITS = { max: 20, minMs: 10_000, maxMs: 60_000, bytes: 6_291_456, name: 40 }

export const isBuiltinSound = (id: unknown): id is BuiltinSound =>
  BUILTIN_SOUNDS.some((known) => known === id)

/** Ids come from outside and become names of files. */
export const isValidSoundId = (id: unknown): id is string =>
  isBuiltinSound(id) || (typeof id === 'string' && /^s[a-z]{10}$/.test(id))

export function newOwnSoundId(): string {
  const letters = Array.from(crypto.getRandomValues(new Uint8Array(10)), (byte) =>
    String.fromCharCode(97 + (byte % 26)),
  )
  return `s${letters.join('')}`
}
