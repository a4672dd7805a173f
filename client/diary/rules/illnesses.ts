/** The illnesses that the diary knows by name. */

import { diaryText } from '../texts'

/**
 * Each key also completes a text key, `ill.` plus the key, in `illnessName`, so a new one needs a
 * diary text of that name.
 */
const ILLNESS_KEYS = [
  'arvi',
  'otitis',
  'gastroenteritis',
  'rotavirus',
  'bronchitis',
  'bronchiolitis',
  'croup',
  'conjunctivitis',
  'roseola',
  'hfmd',
  'stomatitis',
  'thrush',
  'chickenpox',
  'flu',
  'covid',
  'pneumonia',
  'uti',
  'tonsillitis',
  'pharyngitis',
  'adenoiditis',
  'atopic-dermatitis',
  'diaper-dermatitis',
  'urticaria',
  'cmpa',
  'allergy',
  'lactose-intolerance',
  'jaundice',
  'anemia',
  'scarlet-fever',
  'pertussis',
  'measles',
  'rubella',
  'mumps',
] as const

/** An illness that the family has named itself. */
const OWN = 'own'

/**
 * Compares exactly, so 'Flu' or a number is refused.
 */
export const isIllnessRef = (value: unknown): value is string =>
  value === OWN || ILLNESS_KEYS.some((key) => key === value)

/**
 * The family's own text counts only when the ref is not a listed key; without that text the name
 * is empty, not null.
 */
export function illnessName(lang: string, ref: string | null | undefined, ownText?: string | null): string {
  const known = ILLNESS_KEYS.find((key) => key === ref)
  return known ? diaryText(lang, `ill.${known}`) : (ownText ?? '')
}
