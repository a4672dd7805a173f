/** What the family's diary can do. Some of it is always there, the rest is on or off until the family decides. */
const FEATURES = {
  today: 'always',
  feeding: 'on',
  feedVolume: 'on',
  bottleStart: 'off',
  feedPlan: 'off',
  formulaStock: 'off',
  tubeFeed: 'off',
  sleep: 'on',
  headSide: 'off',
  exercises: 'off',
  ownPace: 'off',
  wear: 'off',
  diaper: 'always',
  potty: 'always',
  weight: 'always',
  breastfeeding: 'off',
  pumping: 'always',
  wakeWindow: 'always',
  reminders: 'off',
  health: 'always',
  vaccines: 'always',
  milestones: 'always',
  leaps: 'always',
  bath: 'always',
  tummy: 'always',
  teeth: 'always',
  walk: 'always',
  mood: 'always',
  solids: 'always',
  sharing: 'off',
  moments: 'always',
  cheatsheets: 'always',
  gallery: 'always',
  assistant: 'off',
  play: 'on',
} as const

export type Feature = keyof typeof FEATURES

export const isFeature = (key: unknown): key is Feature =>
  typeof key === 'string' && Object.hasOwn(FEATURES, key)

/** Whether a feature is on, by the family's own switches. */
export function featureOn(switches: Readonly<Record<string, unknown>> | undefined, key: Feature): boolean {
  const usual = FEATURES[key]
  if (usual === 'always') return true
  const own = switches && Object.hasOwn(switches, key) ? switches[key] : undefined
  return typeof own === 'boolean' ? own : usual === 'on'
}
