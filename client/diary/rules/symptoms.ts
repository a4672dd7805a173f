/** A symptom that a parent picked or typed in any language of the app, and what was noted about it. */

import { SYMPTOM_SYNONYMS } from '../tables/symptoms'
import { type DiaryTextKey, diaryText } from '../texts'

/** In the order in which they are shown; each is the key of its name. */
export const SYMPTOM_REFS = [
  'sym.cough',
  'sym.runnyNose',
  'sym.rash',
  'sym.vomiting',
  'sym.diarrhea',
  'sym.constipation',
  'sym.colic',
  'sym.gas',
  'sym.spitUp',
  'sym.noAppetite',
  'sym.lethargy',
  'sym.crying',
  'sym.hiccup',
] as const satisfies readonly DiaryTextKey[]
export type SymptomRef = (typeof SYMPTOM_REFS)[number]

export const SPIT_AMOUNTS = ['small', 'medium', 'large'] as const
export const SPIT_TEXTURES = ['watery', 'milky', 'curdled'] as const

/** What two ways of writing one symptom have in common. */
export const symptomKey = (text: string): string =>
  text
    .trim()
    .normalize('NFKC')
    .toLowerCase()
    // Phones write a Turkish word with İ or I at its start, whose small letters are others than ours.
    .replaceAll('i\u0307', 'i')
    .replaceAll('ı', 'i')

let refs: Map<string, SymptomRef> | undefined

/** The symptom that a text names; a longer sentence names none, nor does what somebody else's app may have written. */
export function symptomRefOf(text: unknown): SymptomRef | undefined {
  refs ??= new Map(
    SYMPTOM_REFS.flatMap((ref) =>
      SYMPTOM_SYNONYMS[ref].split('.').map((word) => [symptomKey(word), ref] as const),
    ),
  )
  return typeof text === 'string' ? refs.get(symptomKey(text)) : undefined
}

type SymptomField = 'kind' | 'symptom' | 'symptomRef' | 'illRef' | 'spitAmount' | 'spitTexture'
type Symptom = { [Name in SymptomField]?: string | null }

/** What an illness brings along is no symptom of its own. */
export function entrySymptomRef({ kind, illRef, symptomRef, symptom }: Symptom): SymptomRef | undefined {
  if (illRef || (kind && kind !== 'symptom')) return undefined
  return SYMPTOM_REFS.find((ref) => ref === symptomRef) ?? symptomRefOf(symptom)
}

/** The fields to keep with an entry; only spitting up has an amount and a texture. */
export function normSymptomEntry(entry: Symptom) {
  const symptomRef = entrySymptomRef(entry) ?? null
  const isSpitUp = symptomRef === 'sym.spitUp'
  return {
    symptomRef,
    spitAmount: (isSpitUp && SPIT_AMOUNTS.find((amount) => amount === entry.spitAmount)) || null,
    spitTexture: (isSpitUp && SPIT_TEXTURES.find((texture) => texture === entry.spitTexture)) || null,
  }
}

export function symptomLabel(lang: string, entry: Symptom): string {
  const ref = entrySymptomRef(entry)
  return ref ? diaryText(lang, ref) : (entry.symptom ?? '')
}

export function spitUpLabel(lang: string, entry: Symptom): string {
  const { spitAmount, spitTexture } = normSymptomEntry(entry)
  const values = [spitAmount, spitTexture].filter((value) => value !== null)
  return values.map((value) => diaryText(lang, `obs.${value}`)).join(' · ')
}
