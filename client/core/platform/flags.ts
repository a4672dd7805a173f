import { connectFlagsLine } from '../reports/faults'
import { isRecord } from './outside'
import { savedStore, useStore } from './store'

/** Features that the service switches for each install, without a new build. */
type FeatureFlags = Record<string, boolean>

const FLAG_DEFAULTS: FeatureFlags = {
  mealPlan: false, // the family diary's meals with set times
  storyInk: true, // the text follows the voice word by word, not paragraph by paragraph
  diag: false, // live diagnostics, for one person at a time
  sceneSize: false, // the family diary's size of the home scene
  alexaPemra: false, // the skill's name in the hints of the speaker screen
}

const STORED_FLAGS = 'nuvika.flags'
const REPORTED_NAME = /^[a-z][a-z0-9]{0,39}$/i

const flags = savedStore(STORED_FLAGS, flagTableOf, {})

export function flagValue(name: string): boolean {
  return flags.get()[name] ?? FLAG_DEFAULTS[name] ?? false
}

/** The same for a component, which is drawn again when the table changes. */
export function useFlag(name: string): boolean {
  useStore(flags)
  return flagValue(name)
}

/** Replaces the whole table: a name that is missing from it falls back to its default. */
export function setFlags(table: FeatureFlags) {
  const isSame = JSON.stringify(table) === JSON.stringify(flags.get())
  flags.set(isSame ? flags.get() : table)
}

/** The flags that the service sent, as fault reports carry them: `,diag=1,storyInk=0,`. */
export function flagsLine(): string {
  const table = flags.get()
  const names = Object.keys(table)
    .filter((name) => REPORTED_NAME.test(name))
    .sort()
  return names.length ? `,${names.map((name) => `${name}=${table[name] ? 1 : 0}`).join(',')},` : ''
}

connectFlagsLine(flagsLine)

/** What the service switched on and off; nothing when the answer is no table. */
export function flagTableOf(value: unknown): FeatureFlags | undefined {
  if (!isRecord(value)) return undefined
  const table: FeatureFlags = {}
  for (const [name, isOn] of Object.entries(value)) if (typeof isOn === 'boolean') table[name] = isOn
  return table
}
