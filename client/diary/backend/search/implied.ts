/** What a record says without writing it: the names of its medicine, illness, food, vaccine or skill. */

import { tempUnit } from '../../../core/platform/units'
import { hasTextKey } from '../../../core/text/catalogue'
import { illnessName } from '../../rules/illnesses'
import { spitUpLabel, symptomLabel } from '../../rules/symptoms'
import { findMedEntry, MED_CATALOGUE, medTextKey } from '../../tables/medicineCatalogue'
import { vaccineFamilyOf } from '../../tables/vaccines'
import { diaryText } from '../../texts'
import { skillName } from '../exports/columns'
import { tokensOf } from './words'

type Row = Readonly<Record<string, unknown>>
/** The texts that a row of a kind implies. */
export type Expander = (kind: string, row: Row) => string[]

/**
 * Fields of a row are unknown values; whatever isn't a string counts as missing.
 */
const textIn = (value: unknown) => (typeof value === 'string' ? value : undefined)

/**
 * The medicine names and the unit are prepared once, and the function returned is then called for
 * row after row. Build it once per search, since it walks the whole medicine catalogue.
 */
export function searchExpander(lang: string, units: unknown): Expander {
  // A key put together from a missing field, such as `food.undefined`, is no text key and gives
  // undefined, which the filter at the end removes.
  const named = (key: string | undefined) => (key && hasTextKey(key) ? diaryText(lang, key) : undefined)
  const medicines = medicineNames(named)
  const temperature = tempUnit(units)

  function healthTexts(row: Row): (string | undefined)[] {
    const entry = {
      kind: textIn(row.kind),
      symptom: textIn(row.symptom),
      symptomRef: textIn(row.symptomRef),
      illRef: textIn(row.illRef),
      spitAmount: textIn(row.spitAmount),
      spitTexture: textIn(row.spitTexture),
    }
    // Stored in tenths of a degree: 375 becomes 37.5 and, in metric units, the text "37.5". The
    // one fixed decimal lets a query for 37.5 match it.
    const { tempTenths } = row
    // A medicine brings every name of its ingredient, so one brand is found by another. A
    // procedure brings only its own name.
    const medicine = findMedEntry(textIn(row.medRef))
    return [
      symptomLabel(lang, entry),
      spitUpLabel(lang, entry),
      ...(medicine?.group === 'med' ? (medicines.get(medicine.inn ?? '') ?? []) : []),
      medicine?.group === 'proc' ? named(medTextKey(medicine)) : undefined,
      illnessName(lang, entry.illRef),
      typeof tempTenths === 'number' ? temperature.fromStore(tempTenths / 10).toFixed(1) : undefined,
    ]
  }

  const expand: Record<string, (row: Row) => (string | undefined)[]> = {
    health: healthTexts,
    solids: ({ foodKey }) => [named(`food.${foodKey}`)],
    portions: ({ foodKey }) => [named(`food.${foodKey}`)],
    // `Object(value)` turns null into an empty object, so a broken entry yields undefined and
    // doesn't throw.
    labs: ({ values }) =>
      Array.isArray(values) ? values.map((value: unknown) => textIn(Object(value).name)) : [],
    vaccinations: ({ planKey }) => [named(`vac.v.${vaccineFamilyOf(textIn(planKey) ?? '')}`)],
    milestones: ({ skill, name }) => [skillName(lang, { skill: textIn(skill) ?? '', name: textIn(name) })],
    // A wet diaper implies nothing, even if a colour or texture is still written in its row.
    diapers: ({ kind, color, texture }) =>
      kind === 'wet' ? [] : [named(`stool.${color}`), named(`stool.${texture}`)],
  }
  // A kind without an entry above implies no texts. Undefined and empty ones are dropped here, so
  // the functions above needn't check.
  return (kind, row) => (expand[kind]?.(row) ?? []).filter((text): text is string => !!text)
}

/** By active ingredient, its name and all names under which it is sold. */
function medicineNames(named: (key: string | undefined) => string | undefined): Map<string, string[]> {
  // The inner map goes from the plain form of a name's first word to the name as it is shown.
  // Several entries of the catalogue may share an ingredient, and all of them add to one inner
  // map.
  const byIngredient = new Map<string, Map<string, string>>()
  for (const entry of MED_CATALOGUE) {
    // A brand whose ingredient nobody knows has no other names.
    if (entry.group !== 'med' || !entry.inn) continue
    const names = byIngredient.get(entry.inn) ?? new Map<string, string>()
    byIngredient.set(entry.inn, names)
    const sold = [...Object.values(entry.brandBy ?? {}), ...(entry.alias ?? [])]
    // Of a trade name only the first word is kept, and not even that if it has a digit in it.
    const firstWords = sold.flatMap((name) => name.split(/\s+/)[0] ?? []).filter((word) => !/\d/.test(word))
    for (const name of [named(medTextKey(entry)), ...firstWords]) {
      // Names that differ only in case or accents have the same plain form and are kept once. The
      // first to come stays, and that is the catalogue's own name, because it leads the list.
      const plain = name && tokensOf(name)[0]?.s
      if (name && plain && !names.has(plain)) names.set(plain, name)
    }
  }
  return new Map([...byIngredient].map(([inn, names]) => [inn, [...names.values()]]))
}
