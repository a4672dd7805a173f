/** The settings in page storage that belong to the person, not to the device. */
export const SYNCED_PREF_KEYS: ReadonlySet<string> = new Set(
  `theme themeAuto nightHours nightMode photoMotion timeFormat dayOrder haptics ownPins ownHidden
  catalogHidden dadTopicsPrefs dadTopicsDone self.meds reportDays spoon milk often.feed often.pump.total
  often.pump.left often.pump.right lastMl feedingMode sizeChart tare.adult bedShift places outfit.home
  sounds notify.feed notify.feedLead notify.feedNight notify.bed notify.bedLead notify.bedNight
  notify.weight notify.height notify.care notify.month notify.clothes notify.dose notify.formula
  mealRemind uprightAuto uprightAlarm weather.on`
    .split(/\s+/)
    .map((name) => `nuvika.${name}`),
)

/** Settings of one child or one thing, whose id ends the key. */
export const SYNCED_PREF_PREFIXES = [
  'nuvika.medsHidden.',
  'nuvika.lastMl:',
  'nuvika.feedingMode:',
  'nuvika.outfit.',
]
const OUTFIT = 'nuvika.outfit.'

export const PREF_VALUE_MAX = 16_384
export const SYNCED_PREFS_MAX = 200

export function isSyncedPrefKey(key: string): boolean {
  if (SYNCED_PREF_KEYS.has(key)) return true
  const prefix = SYNCED_PREF_PREFIXES.find((start) => key.startsWith(start))
  if (!prefix) return false
  const item = key.slice(prefix.length)
  if (prefix === OUTFIT && (item === 'seenAt' || item === 'home')) return false
  return /^[\w-]{1,64}$/.test(item)
}

/** Lays a change over the kept preferences; null removes one. The oldest go when there are too many. */
export function mergeSyncedPrefs(
  current: Readonly<Record<string, string>> | null | undefined,
  change: Readonly<Record<string, string | null>>,
): Record<string, string> {
  const merged = new Map(Object.entries(current ?? {}))
  for (const [key, value] of Object.entries(change)) {
    if (!isSyncedPrefKey(key)) continue
    if (value === null) merged.delete(key)
    else merged.set(key, value)
  }
  return Object.fromEntries([...merged].slice(-SYNCED_PREFS_MAX))
}
