/** What a diaper change was, in words and in numbers. */

import { commaList } from '../../core/text/locale'
import { diaryText } from '../texts'
import type { Diaper } from './records'

/**
 * Each value also ends a text key, as in stool.yellow, so a new color or texture needs its text
 * under that prefix.
 */
export const STOOL_COLORS = ['yellow', 'green', 'brown', 'black', 'red', 'pale'] as const
export const STOOL_TEXTURES = ['liquid', 'mushy', 'formed', 'hard'] as const

/** Neither the potty nor a while without a diaper uses one up. */
export const isDiaperUse = ({ potty, bare }: Pick<Diaper, 'potty' | 'bare'>): boolean => !potty && !bare

const NAMES = new Map([
  ['wet', { worn: 'diaper.wet', bare: 'diaper.bareWet' }],
  ['dirty', { worn: 'diaper.dirty', bare: 'diaper.bareDirty' }],
  ['both', { worn: 'diaper.bothFull', bare: 'diaper.bareBothFull' }],
] as const)

/**
 * A change without a known kind gets an empty label. The potty goes before bare: with both set,
 * the text is the one for the potty, built on the worn name.
 */
export function diaperLabel(lang: string, { kind, potty, bare }: Diaper): string {
  const name = kind && NAMES.get(kind)
  if (!name) return ''
  if (potty) return diaryText(lang, 'diaper.inPotty', { what: diaryText(lang, name.worn) })
  return bare
    ? diaryText(lang, 'diaper.whenBare', { what: diaryText(lang, name.bare) })
    : diaryText(lang, name.worn)
}

/**
 * Color comes first, then texture. A value outside the two lists is left out, and a wet diaper
 * gives an empty text even when a color is stored with it.
 */
export function stoolText(lang: string, { kind, color, texture }: Diaper): string {
  if (kind === 'wet') return ''
  const values = [
    STOOL_COLORS.find((value) => value === color),
    STOOL_TEXTURES.find((value) => value === texture),
  ]
  const texts = values.flatMap((value) => (value ? diaryText(lang, `stool.${value}`) : []))
  return commaList(texts, lang).toLocaleLowerCase(lang)
}

/** How often each color was seen. */
export function stoolColorCounts(diapers: readonly Diaper[]): Partial<Record<StoolColor, number>> {
  const counts: Partial<Record<StoolColor, number>> = {}
  for (const { kind, color } of diapers) {
    // Wet diapers and unknown colors are skipped. A color that was never seen stays absent from
    // the result and isn't 0.
    const seen = kind === 'wet' ? undefined : STOOL_COLORS.find((value) => value === color)
    if (seen) counts[seen] = (counts[seen] ?? 0) + 1
  }
  return counts
}

type StoolColor = (typeof STOOL_COLORS)[number]
