/** Infant formulas as a catalogue describes them. */

import * as z from 'zod/mini'
import { FORMULA_FIELDS, type FormulaField } from '../tables/formulaFields'

export const PROTEIN_TYPES = ['intact', 'partial', 'extensive', 'amino'] as const
export const PROTEIN_SOURCES = ['cow', 'goat', 'soy', 'rice', 'other'] as const
export const CARB_SOURCES = [
  'lactose',
  'maltodextrin',
  'glucose-syrup',
  'starch',
  'sucrose',
  'corn-syrup',
  'other',
] as const
/** Months of age. */
export const FORMULA_STAGES = ['0-6', '6-12', '12+', '0-12'] as const
export const FORMULA_KINDS = [
  'standard',
  'comfort',
  'ha',
  'ar',
  'lactose-free',
  'goat',
  'soy',
  'extensive',
  'amino',
  'preterm',
] as const
export const FORMULA_SOURCE_KINDS = ['maker', 'pack', 'retailer'] as const
/** The countries whose formulas a family can choose from. */
export const FORMULA_MARKETS =
  'ae at au be bg ca ch cz de dk ee es fi fr gb gr hr hu ie il it jp kr lt lv nl no nz pl pt qa ro ru sa se sg si sk us'.split(
    ' ',
  )

const trimmed = z.string().check(z.trim())
/**
 * The length is measured after trimming, so a text of spaces alone is refused.
 */
const filled = trimmed.check(z.minLength(1))
const some = <Item extends z.core.$ZodType>(item: Item) => z.array(item).check(z.minLength(1))

/**
 * Stricter rules for single fields, found by key. The table calls wheyCasein a text, yet only two
 * whole numbers around a colon pass: '60:40' does, '60 : 40' doesn't.
 */
const OWN_RULES = new Map<string, z.ZodMiniType>([
  ['proteinType', z.enum(PROTEIN_TYPES)],
  ['wheyCasein', z.string().check(z.regex(/^\d+:\d+$/))],
  ['proteinSource', z.enum(PROTEIN_SOURCES)],
  ['carbSources', some(z.enum(CARB_SOURCES))],
])
const TYPE_RULES = { text: filled, flag: z.boolean(), list: some(filled) }
const quantity = z.number().check(z.minimum(0))

/**
 * The order matters: a rule by key comes before the one by type, or wheyCasein would take any
 * filled text. A field without a type is a number from 0 up.
 */
const ruleOf = ({ key, type }: FormulaField): z.ZodMiniType =>
  OWN_RULES.get(key) ?? (type ? TYPE_RULES[type] : quantity)

/**
 * Built from the table when the module loads, so a new field there is accepted here at once. Every
 * field may be absent and {} passes; a key that the table lacks is dropped, not refused.
 */
export const formulaPer100ml = z.object(
  Object.fromEntries(FORMULA_FIELDS.map((field) => [field.key, z.optional(ruleOf(field))])),
)

/**
 * Only line may be empty among the required texts. The key takes small letters, digits and hyphens
 * after its two-letter prefix, and the source has to be https.
 */
export const formulaProduct = z.object({
  /** The country and a name of its own. */
  key: z.string().check(z.regex(/^[a-z]{2}:[a-z0-9-]+$/)),
  brand: filled,
  maker: filled,
  line: trimmed,
  name: filled,
  stage: z.enum(FORMULA_STAGES),
  kind: z.enum(FORMULA_KINDS),
  per100ml: formulaPer100ml,
  ingredients: z.optional(trimmed),
  source: z.url({ protocol: /^https$/ }),
  sourceKind: z.enum(FORMULA_SOURCE_KINDS),
  checked: z.iso.date(),
  note: z.optional(trimmed),
})
